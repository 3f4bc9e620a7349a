/*
 * Runs logins, reconnects, kicks and logouts of one client against a local server that is started
 * once for the whole file. The tests share `server`, `io` and the global `geData`, and run in
 * order: the session of the first password login is the one that later tests drop, refresh and
 * end. Counts from `server.received` go on across tests, so an added or moved login changes the
 * numbers that follow.
 */
import { type RunningServer, SAMPLE, startServer } from 'server';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { type InitSockets, init } from '../../../entry';
import type { Rec } from '../../../types';
import { geData } from '../../data-handle/main';
import type { NoticeOn } from '../../data-handle/notice';
import { fastestAddress } from './race';

let server: RunningServer;
let io: InitSockets;

beforeAll(async () => {
  server = await startServer();
  io = init();
});
afterAll(async () => {
  io.close();
  await server.close();
});

/**
 * Listens from the moment of the call, so it has to be called before the step that sets the event
 * off.
 */
const next = <T>(event: NoticeOn<T>) => new Promise<T>((resolve) => event.once(resolve));

/**
 * A function, because the server's address is known only after `beforeAll` has run.
 */
const device = () => ({
  ip: server.address,
  dev_type: '5',
  client_ver: '6.13.6',
  client_umid: 'device-1',
});

/**
 * Logs in in two steps: the password yields a list of persons, and the `auth_key` of the first one
 * is what the login itself takes. The password is the sample's, whichever account is given.
 */
async function logIn(account: string = SAMPLE.account): Promise<Rec> {
  const { password } = SAMPLE;
  const verified = await io.login.GoVerifyAccountsV2({ ...device(), account, password });
  const [person] = verified.datas as Rec[];
  return io.login.GoLogin({ ...device(), login_type: '8', auth_key: person?.auth_key });
}

it('takes the first server that answers, and those that are listed beside it', async () => {
  // Only the first placeholder of a text is replaced, so the second address keeps the one in its
  // path.
  const web_client = ['<COND_IP>:80', { address: 'http://<COND_IP>/<COND_IP>' }];
  // The server's address stands in both entries, and the later entry replaces the earlier one.
  // That is why `srv_conn` comes back with one address and not with the two of the first entry.
  const addr_table = [
    { addr_conf: { srv_conn: ['127.0.0.1:1', { address: server.address }], web_go: ['old'] } },
    { addr_conf: { srv_conn: [server.address], web_client } },
  ];
  expect(await fastestAddress({ addr_table })).toMatchObject({
    address: server.address,
    addresses: {
      srv_conn: [server.address],
      web_client: ['127.0.0.1:80', 'http://127.0.0.1/<COND_IP>'],
    },
  });
});

it('logs on with a password and keeps what the session needs', async () => {
  const keptAlive = next(io.login.ToKeepAlive);
  const result = await logIn();
  expect(result).toMatchObject({
    res: { err_code: '0' },
    uid: SAMPLE.uid,
    corp_infos: [{ cid: SAMPLE.cid }],
    user_info: { uid: SAMPLE.uid, name: '张三' },
  });
  expect([io.uid, io.cid]).toEqual([SAMPLE.uid, SAMPLE.cid]);
  const [logon] = server.received('1000');
  expect(logon?.data).toMatchObject({ version: '398080', uid: SAMPLE.uid, build: '' });
  expect((await keptAlive).res).toMatchObject({ err_code: '0' });
});

it('logs on again by itself when the link was lost, and beats at once', async () => {
  const { ToDisconnect, ToReconnect, ToReLogoning, ToReLogon, login } = io;
  // All four listeners stand before the link is dropped; one added between the steps could miss
  // its event.
  const events = [next(ToDisconnect), next(ToReconnect), next(ToReLogoning), next(ToReLogon)];
  const keptAlive = next(login.ToKeepAlive);
  server.dropLinks();
  await Promise.all<unknown>(events);
  await keptAlive;
  // One logon from the test before and one that followed the reconnect.
  expect(server.received('1000')).toHaveLength(2);
});

it('asks for a new token once when the server no longer takes the old one', async () => {
  const { uid, cid, refresh_token } = geData;
  const again = { ...device(), uid, cid, refresh_token };
  expect(await io.login.GoLoginToken(again)).toMatchObject({ res: { err_code: '0' } });
  expect(server.received('v1/refreshToken')).toHaveLength(0);

  // Only the next logon is refused, so the one after the refresh gets through and the caller sees
  // just the success.
  server.answerOnce('1000', { err_code: '125' });
  const token = geData.access_token;
  expect(await io.login.GoLoginToken(again)).toMatchObject({ res: { err_code: '0' } });
  expect(server.received('v1/refreshToken')).toHaveLength(1);
  expect(geData.access_token).not.toBe(token);

  for (const _ of [1, 2, 3]) server.answerOnce('v1/refreshToken', { err_code: '126' });
  const refused = await io.login.GoLoginToken({ ...again, isTokenInvalid: true });
  expect(refused.res.err_code).toBe('126');
  expect(server.received('v1/refreshToken')).toHaveLength(3);
});

it('asks for a refresh only once a minute when it can not log on again', async () => {
  const asked: unknown[] = [];
  for (const _ of [1, 2]) {
    // The code counts as an invalid token, which sets the stored `expire_time` to 0.
    server.answerOnce('1000', { err_code: '125' });
    const failed = next(io.ToReLogonError);
    // Starts the repeated logon directly, without losing the link.
    io.ToReconnect.trigger(1);
    asked.push((await failed).needRefreshToken);
  }
  // The second failure comes well within the 60 seconds after the first, so it is reported without
  // the wish for a refresh.
  expect(asked).toEqual([true, undefined]);
  expect(geData.tokenData?.expire_time).toBe(0);
});

it('logs on after a phone has confirmed the QR code', async () => {
  const events: Rec[] = [];
  // Uses `on` and not `once`, since two events are due: the confirmation, and then the result of
  // the login that it starts.
  const key = io.login.ToGetQRcode.on((event) => events.push(event));
  expect(await io.login.GoGetQRcode(device())).toMatchObject({
    err_code: '0',
    date64: expect.stringMatching(/^data:image/),
  });
  // The code is scanned only when a poll has reached the server, so the confirmation meets a watch
  // that is already running.
  await server.next('qrcode/getAuthKey');
  server.scanQrCode();
  await vi.waitFor(() => expect(events).toHaveLength(2));
  expect(events).toMatchObject([
    { err_code: '0', datas: { auth_key: expect.any(String) } },
    { err_code: '20070', datas: { uid: SAMPLE.uid, res: { err_code: '0' } } },
  ]);
  io.login.ToGetQRcode.off(key);
});

it('follows no QR code that nobody waits for any more', async () => {
  const letGo = server.hold('qrcode/getQrcode');
  const asked = server.next('qrcode/getQrcode');
  const late = io.login.GoGetQRcode(device());
  await asked;
  io.login.stopQRcode();
  // Counted after the stop and before the held answer is let go, so any further poll could only
  // come from the late code.
  const polls = server.received('qrcode/getAuthKey').length;
  letGo();
  expect(await late).toMatchObject({ err_code: '0' });
  // Leaves time for a wrongly started poll to arrive; without the pause the count would prove
  // nothing.
  await new Promise((resolve) => setTimeout(resolve, 50));
  expect(server.received('qrcode/getAuthKey')).toHaveLength(polls);
});

it.each([
  ['elsewhere', '10070'],
  ['passwordForced', '10074'],
  ['corpDisabled', '10077'],
] as const)('tells a kick: %s', async (reason, sdk_err_code) => {
  // A kick must reach the page with a code of its own for each reason.
  const kicked = next(io.login.ToKicked);
  server.kick(SAMPLE.uid, reason);
  expect(await kicked).toMatchObject({ sdk_err_code });
});

it('logs out for good, also when a refresh is on its way', async () => {
  const { uid, cid, refresh_token } = geData;
  const asked = server.next('v1/refreshToken');
  const letGo = server.hold('v1/refreshToken');
  const again = { ...device(), uid, cid, refresh_token, isTokenInvalid: true };
  const refresh = io.login.GoLoginToken(again);
  // The refresh has to be at the server before the logout begins, or the two would not overlap.
  await asked;
  expect(await io.login.GoLogout()).toMatchObject({ res: { err_code: '0' } });
  letGo();
  expect((await refresh).res.err_code).toBe('-9');
  // The late answer has stored no token, and `close` returns false because no link is left.
  expect([geData.tokenData, io.close()]).toEqual([undefined, false]);
});

it('logs nobody on who gave up while the link was opened', async () => {
  // Gives the login up in a later task, when `open` has called `ws` and is waiting for the link.
  // The spy removes itself first, so this call and the next login use the real method.
  const open = vi.spyOn(io, 'ws').mockImplementationOnce((address) => {
    open.mockRestore();
    io.ws(address);
    setTimeout(io.login.leave);
  });
  const logons = server.received('1000').length;
  expect(await logIn()).toMatchObject({ res: { err_code: '-9' } });
  expect(io.close()).toBe(false);
  expect(await logIn()).toMatchObject({ res: { err_code: '0' } });
  // Just the second login adds a logon: the one given up never sent its own.
  expect(server.received('1000')).toHaveLength(logons + 1);
});

it('leaves no link behind that a newer login took the place of, not even when that fails', async () => {
  // Holds the first login after its logon but before its end, as it still waits for the answer to
  // this request.
  const letGo = server.hold('2008');
  const asked = server.next('2008');
  const first = logIn();
  await asked;
  expect(io.login.isLoggedOn).toBe(true);
  // Makes the newer login fail before it has a link, so a link found at the end could only be the
  // first one's.
  server.answerOnce('v2/login/getToken', { err_code: '10000018' });
  const second = io.login.GoLogin(device());
  expect((await first).res).toMatchObject({ err_code: '-9' });
  expect((await second).res).toMatchObject({ err_code: '10000018' });
  expect(io.close()).toBe(false);
  letGo();
});

it('forgets the last user’s profile, also when that of the next one does not come', async () => {
  // Makes sure that there is a profile to forget; otherwise the empty record below would show
  // nothing.
  expect(geData.user_info.name).toBe('张三');
  server.answerOnce('2008', { err_code: '31' });
  await logIn('lisi');
  expect(geData.user_info).toEqual({});
});

it('lets nobody wait for what he can do without, and asks again for his own record', async () => {
  server.slow(['2014', '2016', 'file/batch/get_avatar'], 60_000);
  // Fails once only, so the name expected below has to come from a second question.
  server.answerOnce('2008', { err_code: '500' });
  const begun = Date.now();
  const answer = await logIn('wuting');
  expect(answer).toMatchObject({ res: { err_code: '0' }, user_info: { name: expect.any(String) } });
  // Far below the 60 seconds of the slowed requests, so waiting for even one of them would fail
  // the test.
  expect(Date.now() - begun).toBeLessThan(10_000);
  expect(answer.user_info).not.toHaveProperty('is_external_user');
  server.forget();
});

it('answers every failure with a record', async () => {
  const { login } = io;
  const wrong = { ...device(), account: SAMPLE.account, password: 'guess' };
  expect((await login.GoVerifyAccountsV2(wrong)).res.err_code).toBe('10002011');
  expect((await login.GoLogin({ ...device(), auth_key: 'none' })).res.err_code).not.toBe('0');

  // The only address refuses the link, and the entries that are no records are passed over, so the
  // race ends without a winner.
  const nowhere = { addr_table: [{ addr_conf: { srv_conn: ['127.0.0.1:1'] } }, 'x', null] };
  server.answerOnce('v2/login/getToken', { err_code: '0', ...nowhere });
  expect((await login.GoLogin(device())).res).toEqual({
    err_code: '-4',
    err_msg: 'webSocke连接失败',
  });

  const back = server.goOffline();
  // Without a network the login still resolves, with a code of its own, and does not reject.
  expect((await login.GoLogin(device())).res.err_code).toBe('-3');
  back();
});
