// @vitest-environment jsdom

import { runInAction } from 'mobx';
import {
  type Answer,
  html,
  plainText,
  type RunningServer,
  SAMPLE,
  startServer,
  status,
} from 'server';
import { afterEach, beforeAll, beforeEach, describe, expect, it, test, vi } from 'vitest';
import zh from '../../../words/zh.json';
import clientIdentity from '../../shared/app-config';
import lang from '../../shared/lang';
import { record } from '../../shared/values/read';
import { io } from '../io';
import { store } from '../store';
import { drawConnectionBar } from './connection-bar.fake';
import { ConnectionMonitor } from './connection-monitor';
import { onKicked } from './kick';

/**
 * The real timers, taken before `beforeEach` puts fake ones in their place. A bare `setTimeout`
 * further down is looked up when it is called, and so runs in the time that flies.
 */
const { setTimeout: sleep, setInterval: repeat, clearInterval: end } = globalThis;
const { loginInfo } = store.action;
const session = store.state.loginInfo.loginInfo;

const MINUTE = 60_000;
/**
 * The notice holds itself back for 3000 ms, so a break may go untold that long and still leave
 * 2000 ms to spare.
 */
const QUIET_MS = 5000;

let server: RunningServer;
let monitor: ConnectionMonitor;
/** Time flies a hundred times as fast, but what travels between client and server takes its own. */
let flight: ReturnType<typeof setInterval>;
/** For how long the client has been offline without a word to the user. */
let silence = 0;
let longestSilence = 0;

/**
 * Asks both ends: the client must count itself logged on as this user, and a push from the server
 * must come out as exactly 1. The push is sent only when the client's side holds.
 */
const isOnline = (uid: string = SAMPLE.uid) =>
  io.login.isLoggedOn && io.uid === uid && server.push(uid, 'news', {}) === 1;
const isLoggedOut = () => !session.get('token') && !loginInfo.getStorage().refreshToken;
const isAsked = () => Boolean(window._tokenErrModal);
const notice = drawConnectionBar();
const isNoticed = () => Boolean(notice());

/**
 * Each tick carries 100 ms of fake time, so a minute takes 600 ticks. Being online, seeing the
 * notice, being asked or being logged out sets the silence back to 0; 30 ticks with none of these
 * make it 3000.
 */
function fly(): void {
  vi.advanceTimersByTime(100);
  const isTold = isNoticed() || isAsked() || isLoggedOut();
  silence = isOnline() || isTold ? 0 : silence + 100;
  longestSilence = Math.max(longestSilence, silence);
}

/** Waits for a state, but not longer than so many milliseconds of the time that flies. */
async function within(ms: number, check: () => boolean): Promise<boolean> {
  // `Date.now` is fake too, so the limit is measured in flown time, while the pause between two
  // checks is real and lets the sockets work. Without a running `flight` the limit would never be
  // reached.
  const latest = Date.now() + ms;
  while (!check() && Date.now() < latest) await new Promise((resolve) => sleep(resolve, 1));
  return check();
}

async function logIn(account: string = SAMPLE.account): Promise<void> {
  const ip = server.address;
  const asked = { ip, login_type: '1', account, password: SAMPLE.password };
  const [person] = (await loginInfo.verifyAccountsV2(asked)).datas as { auth_key: string }[];
  await loginInfo.login({ ip, login_type: '8', auth_key: person?.auth_key });
}

beforeAll(() => runInAction(() => Object.assign(lang, { data: zh })));

beforeEach(async () => {
  vi.useFakeTimers();
  server = await startServer();
  loginInfo.setServerIp(server.address);
  flight = repeat(fly, 1);
  // Listened for before the login starts, since the first beat could otherwise pass unheard.
  const firstBeat = new Promise((resolve) => io.login.ToKeepAlive.once(resolve));
  await logIn();
  await firstBeat;
  monitor = new ConnectionMonitor();
  monitor.start();
  io.login.ToKicked.on(onKicked);
  longestSilence = 0;
});

// `flight` ends only after the wait for the notice, which needs moving time. The modal is cleared
// because `isAsked` would take it for a word to the user in the next test and hide a silence
// there.
afterEach(async () => {
  monitor.stop();
  io.login.ToKicked.offAll();
  window._tokenErrModal = undefined;
  await loginInfo.logout({ offline: true });
  await within(QUIET_MS, () => !isNoticed());
  end(flight);
  vi.useRealTimers();
  await server.close();
});

/** Runs as soon as the server has got the next request of that name. */
const onceAsked = (name: string, run: () => void) => void server.next(name).then(run);

/** The server is gone for so many milliseconds. */
function goneFor(ms: number): void {
  const comeBack = server.goOffline();
  setTimeout(comeBack, ms);
}

/** Each step that a login is made of, with the way to it. */
const STEPS = {
  logon: { name: '1000', start: () => server.dropLinks() },
  'keep-alive': { name: '100', start: () => {} },
  renewal: {
    name: 'v1/refreshToken',
    start: () => {
      // The refusal has to lie ready before the links drop: the client logs on again, meets '125'
      // and so comes to ask for a new token.
      server.answerOnce('1000', { err_code: '125' });
      server.dropLinks();
    },
  },
  'retry by hand': {
    name: 'v1/refreshToken',
    start: () => void monitor.refreshLogin(true, true),
  },
};

/**
 * Takes the answer first and the request's name later, so that one entry serves whichever step it
 * is joined with.
 */
const answer = (made: Answer) => (name: string) => server.answerOnce(name, made);
const httpStatus = (code: number) => answer(status(code));

/** What each step can meet. */
const OVER_SOCKET = {
  'a bad token': answer({ err_code: '125' }),
  'a forgotten login': answer({ err_code: '126' }),
  'a busy server': answer({ err_code: '500' }),
  'a no': answer({ err_code: '10000021' }),
  nonsense: answer({ err_code: 'x' }),
};
const OVER_HTTP = {
  'a bad token': answer({ err_code: '126' }),
  'HTTP 404': httpStatus(404),
  'HTTP 500': httpStatus(500),
  'HTTP 502': httpStatus(502),
  'HTTP 503': httpStatus(503),
  'HTTP 504': httpStatus(504),
  'a page': answer(html('<p>Log in to this network first</p>')),
  'half an answer': answer(plainText('{"err_')),
  'a success without a token': answer({}),
};
const ANYWHERE = {
  silence: (name: string) => void server.hold(name),
  'a break in the middle': (name: string) => {
    // Held so that the request is still unanswered when the server goes.
    server.hold(name);
    onceAsked(name, () => goneFor(100));
  },
  'a server that is gone for a while': (name: string) => onceAsked(name, () => goneFor(MINUTE / 2)),
};

/**
 * The two steps that ask for 'v1/refreshToken' meet 9 + 3 cases each, the two others 5 + 3, which
 * makes 24 + 16 = 40 tests.
 */
const table = Object.entries(STEPS).flatMap(([step, way]) => {
  const met = { ...(way.name === 'v1/refreshToken' ? OVER_HTTP : OVER_SOCKET), ...ANYWHERE };
  return Object.entries(met).map(([what, arrange]) => ({ step, what, way, arrange }));
});

test.each(table)('$step meets $what, and the client is back', async ({ way, arrange }) => {
  const asked = server.received(way.name).length;
  arrange(way.name);
  way.start();
  expect(await within(MINUTE, () => server.received(way.name).length > asked)).toBe(true);
  // Either result will do, as a case need not take the client offline. The wait gives a break time
  // to show; without it the next line could be content with the old link.
  await within(1000, () => !isOnline());
  expect(await within(3 * MINUTE, isOnline)).toBe(true);
  expect(longestSilence).toBeLessThan(QUIET_MS);
  expect(await within(QUIET_MS, () => !isNoticed())).toBe(true);
});

test.each(['politely', 'hard'] as const)(
  'a server that restarts %s finds its client again',
  async (how) => {
    // Awaited only after the client was seen offline; it might otherwise be back before anybody
    // looked.
    const restarted = server.restart(how, 20);
    expect(await within(MINUTE, () => !isOnline())).toBe(true);
    await restarted;
    expect(await within(MINUTE, isOnline)).toBe(true);
  },
);

test('a retry by hand whose link fails just after the test of the address is not the last', async () => {
  const allow = [server.address, server.secureAddress].map((address) => server.refuse(address));
  server.dropLinks();
  expect(await within(MINUTE, isNoticed)).toBe(true);
  // The first socket to be opened runs into an address that has just begun to refuse again, and
  // does so for 30 s of flown time. The refusal must stand before the real `ws` is called.
  const open = vi.spyOn(io, 'ws').mockImplementationOnce((address) => {
    const allowAgain = server.refuse(server.address);
    open.mockRestore();
    io.ws(address);
    setTimeout(allowAgain, MINUTE / 2);
  });
  for (const stop of allow) stop();
  await monitor.refreshLogin(true, true);
  expect(isOnline()).toBe(false);
  expect(await within(2 * MINUTE, isOnline)).toBe(true);
  expect(longestSilence).toBeLessThan(QUIET_MS);
});

// '10000021' ends the tries here, as the answer to a renewal. As the answer to a logon, in the
// table above, it does not.
test.each([
  ['an expired login', '10000017', isLoggedOut],
  ['a disabled account', '10000021', isAsked],
])('a renewal that meets %s ends the tries, and the user is told', async (_, err_code, isTold) => {
  server.answerOnce('v1/refreshToken', { err_code });
  STEPS.renewal.start();
  expect(await within(MINUTE, isTold)).toBe(true);
});

describe('a server that says nothing', () => {
  it('holds up no logout', async () => {
    server.hold('1002');
    void loginInfo.logout();
    expect(await within(1500, isLoggedOut)).toBe(true);
    expect(io.login.isLoggedOn).toBe(false);
  });

  it.each(['v2/login/getToken', '1000'])(
    'to %s ends the login, and the user is told',
    async (name) => {
      await loginInfo.logout();
      monitor.stop();
      server.hold(name);
      const isOver = vi.fn();
      // `isOver` is called only when the login's promise resolves, so a login that hangs for want
      // of an answer fails the test.
      void logIn().then(isOver);
      expect(await within(2 * MINUTE, () => isOver.mock.calls.length > 0)).toBe(true);
      const isTold = () => document.body.textContent?.includes(zh.error.serverError) === true;
      expect(await within(QUIET_MS, isTold)).toBe(true);
      expect(isLoggedOut()).toBe(true);
    },
  );
});

/** All that a way in asks for, and what is asked of the user who is in. */
const EVERYTHING = [
  'v2/login/getWay',
  'v2/login/verifyAccounts',
  'v2/login/getToken',
  'v1/refreshToken',
  'qrcode/getQrcode',
  'qrcode/getAuthKey',
  '1000',
  '2008',
];

describe.each([16_000, 40_000])('a server that takes %i ms for each answer', (ms) => {
  const tokens = () => server.received('v1/refreshToken').length;
  const logons = () => server.received('1000').length;

  // Logs out in a way that leaves the means to come back: `refresh` in a test below still has to
  // succeed after it. The server is slowed only afterwards, so that the logout runs at full speed.
  async function leave(): Promise<void> {
    monitor.stop();
    await loginInfo.logout({ offline: true, networkErr: true });
    expect(isOnline()).toBe(false);
    server.slow(EVERYTHING, ms);
  }

  it('lets a user in with his password', async () => {
    await leave();
    await logIn();
    expect([isOnline(), session.get('name')]).toEqual([true, '张三']);
  });

  it('lets a user in with a QR code', async () => {
    await leave();
    // The login by QR code is made in this listener, which therefore has to be in place before the
    // code is asked for and scanned.
    const key = io.login.ToGetQRcode.on(({ datas }) => loginInfo.loginQR(record(datas), false));
    const code = await loginInfo.getQRCode({ ...clientIdentity, ip: server.address });
    expect(code.err_code).toBe('0');
    server.scanQrCode();
    expect(await within(5 * ms, () => session.get('name') === '张三')).toBe(true);
    expect(isOnline()).toBe(true);
    io.login.ToGetQRcode.off(key);
  });

  it('lets a user in whom it knows from before', async () => {
    await leave();
    expect(await loginInfo.refresh()).toMatchObject({ isOk: true });
    // Exactly one request for a token: a client that lost patience and asked again would make it
    // 2.
    expect([isOnline(), tokens()]).toEqual([true, 1]);
  });

  it('has him back after a break, and hears of him', async () => {
    const before = logons();
    server.slow(EVERYTHING, ms);
    server.dropLinks();
    expect(await within(MINUTE, () => logons() > before)).toBe(true);
    expect(await within(3 * ms, isOnline)).toBe(true);
  });

  it('renews his token', async () => {
    server.slow(EVERYTHING, ms);
    const token = session.get('token');
    await monitor.refreshLogin(true);
    expect([isOnline(), session.get('token') === token]).toEqual([true, false]);
  });
});

test('a login without a profile keeps its link alive, however long it took to get there', async () => {
  monitor.stop();
  await loginInfo.logout();
  server.slow(['v2/login/getToken', '1000'], 14_000);
  server.slow(['2008'], 10 * MINUTE);
  await logIn('lisi');
  expect(session.get('token')).toBeFalsy();
  const beats = server.received('100').length;
  expect(await within(MINUTE, () => server.received('100').length > beats)).toBe(true);
});

test('a logon that is answered after everybody gave it up brings the user back, and is heard', async () => {
  monitor.stop();
  // The answer takes longer than the client waits for it. The error has to come first, with `back`
  // still uncalled; then the late answer must count after all, though the monitor is stopped.
  server.slow(['1000'], 2 * MINUTE);
  const failed = vi.fn();
  const back = vi.fn();
  io.ToReLogonError.once(failed);
  io.ToReLogon.once(back);
  server.dropLinks();
  expect(await within(2 * MINUTE, () => failed.mock.calls.length > 0)).toBe(true);
  expect(back).not.toHaveBeenCalled();
  expect(await within(2 * MINUTE, () => back.mock.calls.length > 0)).toBe(true);
  const beats = server.received('100').length;
  expect(await within(MINUTE, () => server.received('100').length > beats + 1)).toBe(true);
  expect(isOnline()).toBe(true);
});

describe('while a token is renewed, the user', () => {
  async function renewAnd(leave: () => void): Promise<() => void> {
    // The renewal is held, and known to have reached the server, before the user leaves. The
    // caller gets the way to let the answer go and so decides how late it comes.
    const letGo = server.hold('v1/refreshToken');
    const asked = server.next('v1/refreshToken');
    void monitor.refreshLogin(true);
    await asked;
    leave();
    expect(await within(5000, isLoggedOut)).toBe(true);
    monitor.stop();
    return letGo;
  }

  it.each([
    ['is sent off', () => server.kick(SAMPLE.uid, 'elsewhere')],
    ['logs out', () => void loginInfo.logout()],
  ])('%s, and stays out', async (_, leave) => {
    const letGo = await renewAnd(leave);
    letGo();
    // The hoped-for result is `false`: for a whole minute no token, no link and no notice may turn
    // up.
    expect(await within(MINUTE, () => !isLoggedOut() || isOnline() || isNoticed())).toBe(false);
  });

  it('gives way to another, who stays in', async () => {
    const letGo = await renewAnd(() => server.kick(SAMPLE.uid, 'elsewhere'));
    const other = logIn('lisi');
    letGo();
    await other;
    // A check that never holds makes this a plain wait of 30 s, in which the late renewal could
    // still push the new user out.
    await within(MINUTE / 2, () => false);
    expect(session.get('account')).toBe('lisi');
    expect([isOnline(String(session.get('uid'))), isOnline()]).toEqual([true, false]);
  });
});
