import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { Rec } from '../../../types';
import { geData } from '../../data-handle/main';
import * as user from './index';

let sent: { address: string; body: unknown };
let answer: Rec;

const md5OfOld = '149603e6c03516362a8da23f624db945';
const common = { trans_id: expect.any(String), client_ver: '', dev_type: '', client_umid: '' };

beforeEach(() => {
  const addrConf = { web_client: ['http://client'], web_go: ['http://go'] };
  Object.assign(geData, { uid: '11', cid: '22', access_token: 't', user_info: {}, addrConf });
  answer = { err_code: '0' };
  vi.stubGlobal('fetch', async (address: string, init: RequestInit) => {
    const text = decodeURIComponent(String(init.body ?? ''));
    sent = { address, body: text.startsWith('{') ? JSON.parse(text) : text };
    return Response.json(answer);
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
});

it('sends a new password with the digest of the old one, for nobody but the user', async () => {
  const user_info = { old_password: 'old', new_password: 'Nëw', uid: '99', cid: '99' };
  await user.resetPwd({ reset_type: 2, user_info });
  expect(sent.body).toContain(`user_info[old_password]=${md5OfOld}&user_info[new_password]=Nëw`);
  expect(sent.body).toContain('user_info[uid]=11&user_info[cid]=22');
  await user.resetPwd({ user_info: { old_password: '' } });
  expect(sent.body).toContain('user_info[old_password]=&');
});

it('asks for a forgotten password at the given server only, without the session', async () => {
  await user.forgetPwd({ account: 'an', host: 'https://chosen' });
  expect(sent).toEqual({
    address: 'https://chosen/im/user/resetpwdemail',
    body: { ...common, account: 'an', host: 'https://chosen' },
  });
  const asked = sent;
  expect((await user.getUserInfoAccount({ account: 'an' })).err_msg).toBe('代码错误');
  expect(sent).toBe(asked);
});

it('keeps what the server has taken of the profile, and never sends a password with it', async () => {
  await user.upUserinfo({ en_name: 'An', gender: 1, pwd: 'secret' });
  expect(sent.body).not.toContain('secret');
  expect(geData.user_info).toEqual({ en_name: 'An', gender: '1', uid: '11', cid: '22' });

  await user.upCustomUserinfo({ user_custom_info: { worktag: 'x' } });
  answer = { err_code: '1' };
  await user.upCustomUserinfo({ user_info: { en_name: 'Bo' } });
  expect(geData.user_info.en_name).toBe('An');
});

it('adds the choice of no work state where the server leaves it out', async () => {
  const custom = (status: string) => ({ key: 'custom_1', status });
  const none = (status: string) => ({ key: 'default', val: '', editable: '0', status });
  const read = async (ws: unknown) => {
    answer = { err_code: '0', datas: { ws } };
    return (await user.getWorkState()).datas;
  };
  expect(await read([custom('1')])).toEqual({ ws: [none('0'), custom('1')] });
  expect(await read([custom('0')])).toEqual({ ws: [none('1'), custom('0')] });
  expect(await read([custom('0'), none('1')])).toEqual({ ws: [custom('0'), none('1')] });
  expect(await read(undefined)).toEqual({});
});

it('replaces empty and zero page sizes', async () => {
  await user.getDealLaterList({ status: 0, order_id: '', page_size: 0 });
  expect(sent.address).toMatch(
    /^http:\/\/go\/dealLater\/list\?.*&status=0&order_id=0&page_size=20/,
  );
  await user.getFollowMsgList({ size: '' });
  expect(sent.body).toMatch(/&size=20$/);
});
