// @vitest-environment jsdom
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { fakeApp } from '../app.fake';
import { PostMsgParent } from './index';
import { MESSAGE_TYPE } from './messages';

beforeEach(() => {
  // The handshake repeats by an interval and the reader measures by performance.now(), so the
  // tests drive both through the fake clock.
  vi.useFakeTimers();
});
afterEach(() => {
  vi.useRealTimers();
  document.body.replaceChildren();
});

function start(url = 'https://app.example/page?a=1') {
  const onError = vi.fn();
  const channel = new PostMsgParent({ url, onError });
  return { channel, onError, app: fakeApp(channel.iframeEl) };
}

/**
 * Runs what is due and the waiting promises, but doesn't reach the next handshake, which is 60 ms
 * away.
 */
const settle = () => vi.advanceTimersByTimeAsync(0);

/** An app that is open, and whose event "a" is heard. */
async function startHearing() {
  const started = start();
  await started.app.open();
  const heard = vi.fn();
  // The handler is entered only after the handshake's promise has been awaited, so an event
  // emitted before the settling below would find none.
  void started.channel.on('a', heard);
  await settle();
  return { ...started, heard };
}

const kinds = ({ sent }: ReturnType<typeof fakeApp>) => sent.map(({ postmate }) => postmate);

test('calls wait for the handshake, which only the app’s own page can answer', async () => {
  const { channel, app } = start();
  void channel.call('first', 1);
  void channel.call('second', 2);
  app.load();
  // Both replies have the right format; one comes from another window and one from another origin,
  // and either alone is enough to be dropped.
  app.reply({ source: window });
  app.reply({ origin: 'https://evil.example' });
  await settle();
  expect(kinds(app)).toEqual(['handshake']);
  app.reply();
  await settle();
  expect(app.sent.slice(1)).toMatchObject([{ property: 'first' }, { property: 'second' }]);
  expect(app.post.mock.calls.every(([, target]) => String(target) === 'https://app.example')).toBe(
    true,
  );
  // If the interval still ran, a second would add 16 handshakes at 60 ms each. Three messages are
  // the one handshake and the two calls.
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.sent).toHaveLength(3);
});

test('an app that goes on by https keeps its camera there, and others have none', () => {
  const url = 'http://app.example/page';
  const allowed = [true, false].map((hasDevices) => {
    const { iframeEl } = new PostMsgParent({ url, hasDevices });
    return iframeEl instanceof HTMLIFrameElement ? iframeEl.allow : undefined;
  });
  // The address is http, yet the https origin stands right after 'src', so the permission survives
  // a move to https on the same host.
  expect(allowed[0]).toMatch(/^camera 'src' https:\/\/app\.example /);
  expect(allowed[1]).not.toContain('camera');
});

test('an app that loads again shakes hands again, and keeps its handlers', async () => {
  const { channel, app, heard } = await startHearing();
  // A load while the channel is open makes a new handshake promise: "later" waits for it, and
  // "early" is lost, because the listener of this phase takes handshake replies only.
  app.load();
  void channel.call('later');
  app.emit('a', 'early');
  await settle();
  expect(kinds(app)).toEqual(['handshake', 'handshake']);
  app.reply();
  await settle();
  app.emit('a', 'now');
  // Handlers are kept in a Map, so a name that every plain object inherits finds nothing.
  app.emit('constructor', 'x');
  expect(heard.mock.calls).toEqual([['now']]);
  expect(app.sent.at(-1)).toMatchObject({ property: 'later' });
});

test('an app whose messages take the page’s time isn’t heard until it has left some', async () => {
  const { channel, heard } = await startHearing();
  const { contentWindow: source } = channel.iframeEl as HTMLIFrameElement;
  const emitLarge = (origin: string) => {
    // The getter stands for the engine building a large value: each read costs 400 ms. The first
    // two reads begin with 0 and 400 ms spent, which the limit of 500 allows; the third finds 800,
    // and the message is dropped unread.
    const readLarge = () => {
      vi.advanceTimersByTime(400);
      return { type: MESSAGE_TYPE, postmate: 'emit', value: { name: 'a' } };
    };
    const event = new MessageEvent('message', { source, origin });
    window.dispatchEvent(Object.defineProperty(event, 'data', { get: readLarge }));
  };
  for (let count = 0; count < 9; count += 1) emitLarge('https://app.example');
  expect(heard).toHaveBeenCalledTimes(2);
  const before = performance.now();
  // Source and origin are checked before the data is touched, so a message from elsewhere costs no
  // time and the clock stands still.
  emitLarge('https://evil.example');
  expect(performance.now()).toBe(before);
  await vi.advanceTimersByTimeAsync(5000);
  emitLarge('https://app.example');
  expect(heard).toHaveBeenCalledTimes(3);
});

test('an app that never answers is asked 1001 times; that is final', async () => {
  const { channel, onError, app } = start();
  void channel.call('a');
  app.load();
  // One handshake goes out at the load and 1000 repeats follow by 60,000 ms. The tick at 60,060 ms
  // finds attemptNum at 1001 and reports the timeout instead of sending.
  await vi.advanceTimersByTimeAsync(70_000);
  expect(app.sent).toHaveLength(1001);
  expect(onError.mock.calls).toEqual([['PMP._sendIframeHandshake Timeout!']]);
  // After a failure a load starts no new handshake, and the listener is gone, so the late reply
  // isn't heard. The call "a" is never sent either: its wait ended with false.
  app.load();
  app.reply();
  await vi.advanceTimersByTimeAsync(1000);
  expect(app.sent).toHaveLength(1001);
});

test('in the desktop runtime an app has a view of its own, with the same manners', async () => {
  const bridge = { h5appPreload: 'C:\\Pellin\\h5app.js', h5appZxMsgEvt: 'own-channel' };
  vi.stubGlobal('zxBridge', bridge);
  const channel = new PostMsgParent({ url: 'https://app.example/' });
  // The bridge is read once, in the constructor, so it can go as soon as the channel exists.
  vi.unstubAllGlobals();
  const view = channel.iframeEl;
  const send = vi.fn();
  const isDevToolsOpened = vi.fn(() => true);
  const closeDevTools = vi.fn();
  const getURL = () => 'https://elsewhere.example/b';
  // jsdom has no such element, so the methods that the transport calls are put on it by hand.
  Object.assign(view ?? {}, { send, getURL, isDevToolsOpened, closeDevTools });
  expect(view?.getAttribute('preload')).toBe('file:///C:/Pellin/h5app.js');
  expect(view?.getAttribute('webpreferences')).toMatch(/contextIsolation=yes, sandbox=yes/);

  const say = (name: string, message: object) => {
    const data = { type: 'application/x-postmate-v1+json', ...message };
    view?.dispatchEvent(Object.assign(new Event('ipc-message'), { channel: name, args: [data] }));
  };
  view?.dispatchEvent(new Event('dom-ready'));
  void channel.call('a', 1);
  // A reply on a channel of another name is ignored: the one message sent so far is still the
  // handshake.
  say('another', { postmate: 'handshake-reply' });
  await settle();
  expect(send).toHaveBeenCalledTimes(1);
  say('own-channel', { postmate: 'handshake-reply' });
  await settle();
  expect(send.mock.lastCall).toMatchObject([
    'own-channel',
    { property: 'a', data: 1 },
    'https://app.example',
  ]);
  // A view is asked for its present address, unlike a frame, for which the origin it was opened
  // with is reported.
  expect(channel.pageLocation().origin).toBe('https://elsewhere.example');
  channel.destroy();
  expect(closeDevTools).toHaveBeenCalled();
});

test.each(['about:blank', 'javascript:alert(1)', 'data:text/html,x', 'file:///etc/passwd'])(
  '%s has no origin to talk to, and is not opened',
  (url) => {
    const { channel, onError, app } = start(url);
    expect(channel.iframeEl?.getAttribute('src')).toBe('about:blank');
    // The first attempt at a handshake already fails on the origin "null", before anything is
    // sent, so no time has to pass here.
    app.load();
    expect(onError).toHaveBeenCalledWith('PMP._sendIframeHandshake Failed! ChildOrigin is "null"');
    expect(app.sent).toEqual([]);
  },
);
