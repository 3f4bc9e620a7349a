import { expect, it, vi } from 'vitest';
import type { CallHandle, Rec } from '../types';
import { promiseClass } from '../util/promise-class';
import { decoratorTool, uploadTool } from './decorator-tool';

const go = decoratorTool('msg');

it('hands the arguments on and settles with an enveloped record', async () => {
  const GoEcho = go('GoEcho', (text: string, more?: number) => ({ err_code: '0', text, more }));
  const answer = { err_code: '0', text: 'hi', more: 2, res: { err_code: '0', err_msg: '' } };
  expect(await GoEcho('hi', 2)).toEqual(answer);
});

it('settles with the code error when an operation throws or gives no record', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const GoThrow = go('GoThrow', () => {
    throw new Error('broken');
  });
  const GoNonsense = go('GoNonsense', async () => JSON.parse('null'));
  const codeError = {
    err_code: '100000000000000000000000000',
    err_msg: '代码错误',
    res: { err_code: '100000000000000000000000000', err_msg: '数据获取失败' },
  };
  expect(await GoThrow()).toEqual(codeError);
  expect(logged).toHaveBeenCalledOnce();
  expect(await GoNonsense()).toEqual(codeError);
});

it('lets an upload be aborted through its facade', async () => {
  const GoUpFile = uploadTool('file')('GoUpFile', (): CallHandle => {
    const { promise, resolve } = promiseClass<Rec>();
    return Object.assign(promise, {
      abort: () => resolve({ err_code: '-9', err_msg: '主动中止' }),
    });
  });
  const upload = GoUpFile();
  upload.abort();
  expect((await upload).res).toEqual({ err_code: '-9', err_msg: '文件上传失败' });
});
