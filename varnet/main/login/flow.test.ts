// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { local, session } from '../../shared/page/storage';
import { requestTip } from '../../shared/widgets/request-tip';
import { store } from '../store';
import { LoginFlow } from './flow';

const { loginInfo } = store.action;
/**
 * chooseAccount turns away an account with another next_step before it gets to login.
 */
const ACCOUNT = { next_step: 'v2_get_token', auth_key: 'k' };

const tip = vi.spyOn(requestTip, 'show');
const verify = vi.fn();
const logIn = vi.fn();

beforeEach(() => {
  vi.useFakeTimers();
  tip.mockClear();
  localStorage.clear();
  sessionStorage.clear();
  // With nothing stored the settings would pick the view, and the text message view has no
  // automatic login at the start.
  local.set('isSmsMod', false);
  // With an empty address getSvrIp opens the server dialog and the try ends before a request goes
  // out.
  local.set('serverIp', 'https://a.example');
  verify.mockReset().mockResolvedValue({ _isSuccess: true, datas: [ACCOUNT] });
  logIn.mockReset().mockResolvedValue({ _isSuccess: true });
  Object.assign(loginInfo, {
    getWayV2: async () => ({}),
    verifyAccountsV2: verify,
    login: logIn,
    // LoginFlow reads this while it is constructed, so it has to be in place before a test creates
    // one. It also fills upwd, which is why tests that set just uname get past the check for empty
    // fields.
    getPassword: () => 'kept',
  });
});

afterEach(() => vi.useRealTimers());

test.each([
  ['by itself at the start', false, 1],
  ['not after the server has sent the user off', true, 0],
])('a kept password logs in %s', async (_, offline, times) => {
  local.set('uname', 'zhangsan');
  session.set('offline', offline);
  new LoginFlow().start();
  await vi.runAllTimersAsync();
  expect(logIn).toHaveBeenCalledTimes(times);
});

test.each([
  ['a QR code', { isQrMod: true }, 1],
  ['the fields for a code by text message', { isSmsMod: true }, 1],
  ['its own fields', {}, 0],
])('why an automatic login failed is told beside %s', async (_, view, tips) => {
  local.set('uname', 'zhangsan');
  verify.mockResolvedValue({ err_code: '10002011', err_msg: '账号或密码错误' });
  const flow = new LoginFlow();
  flow.start();
  // The user may have turned to another way in by then.
  flow.set(view);
  // The try went off as a password login inside start, so a view set after that no longer matches
  // it, and the error becomes a tip.
  await vi.runAllTimersAsync();
  const told = { errMsg: '账号或密码错误', errStatus: 'error', duration: 4 };
  expect(tip.mock.calls).toEqual(tips ? [[told]] : []);
  expect(flow.errors).toEqual(tips ? {} : { password: '账号或密码错误' });
});

test('a device that is new to the server is asked for a code, whichever step says so', async () => {
  const flow = new LoginFlow();
  flow.set({ uname: 'zhangsan' });
  // Verifying yields one account, which is chosen at once, so here the new device is reported by
  // the login step and not by the verifying one.
  logIn.mockResolvedValue({ _isNewDevice: true, datas: { phone: '138' } });
  await flow.onUnameLogin();
  expect(flow).toMatchObject({ smsCheckInfo: { phone: '138' }, submiting: false });
});

test('after the server dialog the password has the focus, unless somebody types already', () => {
  const flow = new LoginFlow();
  flow.focus = vi.fn();
  const field = document.body.appendChild(document.createElement('input'));
  const save = () => {
    flow.saveServerIp('1', ' https://b.example/\\/ ');
    // This is the delay after which saveServerIp looks at who has the focus.
    vi.advanceTimersByTime(300);
  };
  field.focus();
  save();
  expect(flow.focus).not.toHaveBeenCalled();
  // Once the focused field is gone, the active element is no input any more.
  field.remove();
  save();
  expect(flow.focus).toHaveBeenCalledWith('password');
  expect(local.get('serverIp')).toBe('https://b.example');
});

// The first two don't count as a refusal, so the connection text replaces their err_msg and stands
// under `try`. A refusal keeps its own message, at the password.
test.each([
  ['nothing', '-5', '请求超时', { try: '连接服务器失败，请检查网络后重试' }],
  [
    'a page of somebody else',
    '100000000000000000000000000',
    '代码错误',
    { try: '连接服务器失败，请检查网络后重试' },
  ],
  ['a no', '10002011', '账号或密码错误', { password: '账号或密码错误' }],
])(
  'a check that gets %s says what the user can do, where it belongs',
  async (_, err_code, err_msg, expected) => {
    verify.mockResolvedValue({ err_code, err_msg, _isSuccess: false });
    const flow = new LoginFlow();
    flow.set({ uname: 'zhangsan' });
    await flow.onUnameLogin();
    expect(flow.errors).toEqual(expected);
    expect(flow.submiting).toBe(false);
  },
);
