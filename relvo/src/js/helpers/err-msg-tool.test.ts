import { expect, it } from 'vitest';
import { errMsg } from './err-msg';
import { errMsgTool } from './err-msg-tool';

const OFFLINE = { err_code: '-3', err_msg: '当前网络不可用' };

it.each([
  ['msg', 'GoSetMsg', '数据获取失败'],
  ['group', 'GoCreateGroup', '群聊创建失败'],
  ['group', 'GoGetInfos', '数据获取失败'],
  ['group', 'GoQuitGroup', ''],
  ['search', 'GoSearchApp', '搜索失败'],
  ['application', 'GoMsg', ''],
  ['file', 'GoUpFile', '文件上传失败'],
  ['file', 'GoImageOcr', ''],
  ['collection', 'GoAdd', OFFLINE.err_msg],
  ['login', 'GoLogin', OFFLINE.err_msg],
  ['cloudContacts', 'GoIsExUser', OFFLINE.err_msg],
])('a failure of %s.%s tells the user "%s"', (scope, operation, message) => {
  const answer = { ...OFFLINE, res: { ...OFFLINE } };
  expect(errMsgTool([scope, operation])(answer)).toEqual({
    ...OFFLINE,
    res: { ...OFFLINE, err_msg: message },
  });
  expect(answer.res.err_msg).toBe(OFFLINE.err_msg);
});

it('leaves a success alone, apart from the envelope', () => {
  const tool = errMsgTool('msg.GoSetMsg');
  expect(tool({ err_code: '0', err_msg: 'ok', trans_id: 'T' }).res).toEqual({
    err_code: '0',
    err_msg: 'ok',
    trans_id: 'T',
  });
  const inRet = { res: { ...OFFLINE }, ret: { err_code: '0' } };
  expect(tool(inRet)).toBe(inRet);
  // A number is no success, neither before nor after the envelope is made.
  expect(tool({ err_code: 0, err_msg: '' }).res).toMatchObject({ err_msg: '数据获取失败' });
});

it('finds messages by code and by interval', () => {
  const table = { 150: 'exact', '[100,200)': 'around', '(1,3]': 'few', '[9,7)': 'reverse' };
  Object.assign(errMsg, { testing: { GoTest: table } });
  const message = (code: string) =>
    errMsgTool('testing.GoTest')({ err_code: code, err_msg: 'x' }).res.err_msg;
  const found = ['150', '100', '199', '200', '1', '2', '3', '7', '9'].map(message);
  expect(found).toEqual(['exact', 'around', 'around', '', '', 'few', 'few', 'reverse', '']);
});
