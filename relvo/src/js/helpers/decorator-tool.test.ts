import { expect, it, vi } from 'vitest';
import type { CallHandle, Rec } from '../types';
import { promiseClass } from '../util/promise-class';
import { decoratorTool, uploadTool } from './decorator-tool';

const go = decoratorTool('msg');

class Facade {
  own = 'own';

  @go
  async GoEcho(text: string): Promise<Rec> {
    return { err_code: '0', text, own: this.own };
  }

  @go
  async GoThrow(): Promise<Rec> {
    throw new Error('broken');
  }

  @go
  async GoNonsense(): Promise<object> {
    return JSON.parse('null');
  }
}

it('runs an operation on its facade and settles with an enveloped record', async () => {
  expect(await new Facade().GoEcho('hi')).toMatchObject({
    text: 'hi',
    own: 'own',
    res: { err_code: '0' },
  });
});

it('settles with the code error when an operation throws or gives no record', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const codeError = {
    err_code: '100000000000000000000000000',
    err_msg: '代码错误',
    res: { err_code: '100000000000000000000000000', err_msg: '数据获取失败' },
  };
  expect(await new Facade().GoThrow()).toEqual(codeError);
  expect(logged).toHaveBeenCalledOnce();
  expect(await new Facade().GoNonsense()).toEqual(codeError);
});

it('lets an upload be aborted through its facade', async () => {
  class File {
    @uploadTool('file')
    GoUpFile(): CallHandle {
      const { promise, resolve } = promiseClass<Rec>();
      return Object.assign(promise, {
        abort: () => resolve({ err_code: '-9', err_msg: '主动中止' }),
      });
    }
  }
  const upload = new File().GoUpFile();
  upload.abort();
  expect((await upload).res).toEqual({ err_code: '-9', err_msg: '文件上传失败' });
});
