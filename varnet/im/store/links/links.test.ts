// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../../../shared/page/page.fake';
import { belongsTo } from '../../../shared/values/web-host';
import { additionalActions } from '.';
import { openable } from './address';
import { AdditionalState } from './state';

/**
 * Stands in for `window.open`. The count runs through a whole test, so a test that asserts on it
 * must clear it or count from the start.
 */
const opened = vi.fn();
/**
 * Without an `errMsg` the answer counts as proof, and `signedOn` adds it only to addresses inside
 * `secureDomain`. Clearing the mocks after a test drops their calls but keeps this answer.
 */
const getSsoParams = vi.fn(
  async (): Promise<Record<string, string>> => ({ encrypt: 'x', secureDomain: 'apps.example' }),
);
const setCurrent2Msg = vi.fn();

/**
 * Logs in with ours.example as a named server, which is what makes its pages trusted.
 * `currNavIsMsg` answers false, so showing the panel has to switch to the messages first;
 * `mainInfo` overrides any of this.
 */
function start(mainInfo: object = {}) {
  const page = fakePage({
    login: { addrConf: { web_fed: ['https://ours.example'] } },
    action: { mainInfo: { getSsoParams, setCurrent2Msg, currNavIsMsg: () => false, ...mainInfo } },
  });
  const additional = new AdditionalState();
  return { ...page, additional, ...additionalActions({ additional }) };
}

beforeEach(() => vi.stubGlobal('open', opened));
afterEach(() => {
  clearPage();
  vi.clearAllMocks();
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

// A digit after the colon marks a port: "a.example:81/x" is completed to an http address, while
// "file:" is taken for a scheme outside the list and refused. Case and leading blanks must not get
// a scheme past that check.
test.each([
  ['https://a.example/x', 'https://a.example/x'],
  ['a.example:81/x', 'http://a.example:81/x'],
  ['//a.example', 'https://a.example'],
  ['mailto:li@a.example', 'mailto:li@a.example'],
  ['zelvox://chat?a=1', 'zelvox://chat?a=1'],
  ['javascript:alert(1)', ''],
  ['JavaScript://a.example/%0aalert(1)', ''],
  ['java\nscript:alert(1)', ''],
  [' data:text/html,x', ''],
  ['file:///etc/passwd', ''],
  ['', ''],
  [undefined, ''],
])('%j opens as %j', (given, address) => {
  fakePage();
  expect(openable(given)).toBe(address);
});

// The domain has to match whole labels at the end of the host, so "notapps.example" stays outside.
// An empty domain contains nothing; otherwise an answer without a domain would let the proof go
// anywhere.
test.each([
  ['https://apps.example/x', 'apps.example', true],
  ['https://a.apps.example/x', 'apps.example', true],
  ['https://notapps.example/x', 'apps.example', false],
  ['https://x.example/apps.example', 'apps.example', false],
  ['ftp://apps.example/', 'apps.example', false],
  ['https://apps.example/', '', false],
])('%s in the domain "%s": %s', (address, domain, isInside) => {
  expect(belongsTo(address, domain)).toBe(isInside);
});

test('the user is signed on to an app in its own domain, and nowhere else', async () => {
  const { openMsgUrl } = start();
  const leadsTo = async (address: string) => {
    await openMsgUrl(address);
    return opened.mock.lastCall?.[0];
  };
  expect(await leadsTo('https://apps.example/a?pellin_sso_appid=7#b')).toBe(
    'https://apps.example/a?encrypt=x&secureDomain=apps.example&appid=7&pellin_sso_appid=7#b',
  );
  // Outside apps.example the proof is withheld, yet the page still opens, with its address
  // unchanged.
  const elsewhere = 'https://evil.example/?pellin_sso_appid=7';
  expect(await leadsTo(elsewhere)).toBe(elsewhere);

  // The two openings above would otherwise fail the check that a refused sign-on opens nothing.
  opened.mockClear();
  getSsoParams.mockResolvedValueOnce({ errMsg: 'no such app' });
  await openMsgUrl('https://apps.example/?pellin_sso_appid=8');
  expect(opened).not.toHaveBeenCalled();
  const told = () => expect(document.body.textContent).toContain('打开应用失败：no such app');
  await vi.waitFor(told);
});

test('pages open beside the messages, unless they want a window or the place of an app that isn’t theirs', async () => {
  const setCurrent = vi.fn();
  const { openMsgUrl, openUrl, additional } = start({ setCurrent });
  const ours = 'https://ours.example/a?PellinH5App=1';
  // The same `navappid` leads to two places: an untrusted host falls through to a window, and a
  // named server gets the app's view.
  await openMsgUrl('https://evil.example/?navappid=7');
  expect(opened).toHaveBeenCalledTimes(1);
  await openMsgUrl('https://ours.example/?navappid=7');
  expect(setCurrent.mock.calls).toMatchObject([['7', { appid: '7' }]]);
  const theirs = 'https://theirs.example/?PellinH5App=1';
  await openMsgUrl(theirs);
  expect(additional.sideIframe).toEqual({ visible: true, url: theirs, hide: false });
  await openMsgUrl(ours);
  expect(additional.sideIframe).toEqual({ visible: true, url: ours, hide: false });
  expect(setCurrent2Msg).toHaveBeenCalled();

  // "target=new" asks for a place outside, but "open_window=hidden" turns that into the panel with
  // `hide` set.
  const unseen = 'https://ours.example/?target=new&open_window=hidden';
  await openUrl(unseen);
  expect(additional.sideIframe).toEqual({ visible: true, url: unseen, hide: true });
  // An explicit false as third argument outranks "os.browser", so the page lands in the panel and
  // the window count stays at 1. Without the argument, the same option opens the second window.
  await openUrl('https://ours.example/b', { urltarget: 'os.browser' }, false);
  expect(additional.sideIframe.url).toBe('https://ours.example/b');
  expect(opened).toHaveBeenCalledTimes(1);
  await openUrl('https://ours.example/c', { urltarget: 'os.browser' });
  expect(opened).toHaveBeenCalledTimes(2);
});

test('a click on a link is taken only when the client has something to do for it', async () => {
  start();
  document.body.innerHTML = `<div class="msg-info"><a><b>no address</b></a>
    <a href="https://a.example/">plain</a>
    <a href="https://a.example/fed/web-meeting?roomid=3">meeting</a>
    会议密码：a_1，谢谢</div>`;
  const message = document.querySelector('.msg-info') ?? document.body;
  // Dialogs keep their clicks to themselves.
  message.addEventListener('click', (event) => event.stopPropagation());
  // jsdom doesn't compute `innerText`, from which the password is read. The match stops at the
  // full-width comma, giving "a_1".
  Object.assign(message, { innerText: message.textContent });
  const [none, plain, meeting] = [...document.querySelectorAll('a')];
  // `dispatchEvent` returns false once a listener has called `preventDefault`, so true means that
  // the browser would follow the link itself.
  const goesOn = (link?: Element) =>
    link?.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true }));
  expect([none, plain].map(goesOn)).toEqual([true, true]);
  expect(goesOn(meeting)).toBe(false);
  await vi.waitFor(() => expect(opened).toHaveBeenCalled());
  expect(opened.mock.lastCall?.[0]).toBe('https://a.example/fed/web-meeting?password=a_1&roomid=3');
});

test('messages are kept for the quick-action app until some time after the panel has closed', () => {
  // The fake clock must be in place before the panel closes, since closing is what starts the
  // 300,000 ms timer.
  vi.useFakeTimers();
  const { openQuickH5App, getBlockActionSourceDetail, setSideIframe, additional } = start();
  const messages = [{ r: { type: '1' } }];
  openQuickH5App(messages);
  const key = additional.sideIframe.url.split('message_key=')[1] ?? '';
  setSideIframe({ visible: false });
  expect(getBlockActionSourceDetail(key)).toBe(messages);
  vi.advanceTimersByTime(300_000);
  expect(getBlockActionSourceDetail(key)).toBeUndefined();
  vi.useRealTimers();
});

test('the page that the client’s own address names shows at the start, and not for the next user', async () => {
  const url = 'https://ours.example/first';
  history.replaceState({}, '', `?h5appUrl=${encodeURIComponent(url)}`);
  // The modules are loaded again after the address has changed, so that the fresh copy reads
  // `h5appUrl` from it.
  vi.resetModules();
  const fresh = await import('.');
  start();
  const additional = new AdditionalState();
  const { init } = fresh.additionalActions({ additional });
  // Nobody has logged in yet.
  init();
  // An `init` without a user must not use up the first page, or the login below would show
  // nothing.
  expect(additional.sideIframe).toEqual({ visible: false, url: '' });
  fakePage({ login: { uid: '1' } });
  init();
  expect(additional.sideIframe).toMatchObject({ visible: true, url });
  // A further `init` empties the panel for the next user, and the first page isn't shown a second
  // time.
  init();
  expect(additional.sideIframe).toEqual({ visible: false, url: '' });
  history.replaceState({}, '', '?');
});
