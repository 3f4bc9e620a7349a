/*
 * Tests the page's bridge over a fake link that records requests and lets a test speak as the
 * host. One test runs the whole installation with stubbed globals, to see what it adds to files.
 */
import { expect, test, vi } from 'vitest';
import type { Envelope } from '../../channel';
import type { PageFacts } from '../facts';
import type { Link, Listener } from '../link';
import { install } from '.';
import { makeZxBridge } from './zx-bridge';

const facts: PageFacts = { isWindows: false, isMainWindow: false, client: '1', buildTime: 1 };

function open(isMainWindow = false) {
  const listeners = new Map<string, Set<Listener>>();
  const asked: Envelope[] = [];
  // The host agrees to everything unless a test sets another answer.
  const answer = vi.fn((_request: Envelope): unknown => ({ errCode: 0 }));
  const link: Link = {
    ask: async (envelope) => {
      asked.push(envelope);
      return answer(envelope);
    },
    askNow: () => [],
    listen(channel, listener) {
      const heard = listeners.get(channel) ?? new Set();
      listeners.set(channel, heard.add(listener));
      return () => heard.delete(listener);
    },
    answer: vi.fn(),
    pathOf: ({ name }) => `/home/${name}`,
  };
  // Speaks as the host: calls what listens on the channel at this moment.
  const tell = (channel: string, ...values: unknown[]) => {
    for (const listener of listeners.get(channel) ?? []) listener(...values);
  };
  return { bridge: makeZxBridge(link, { ...facts, isMainWindow }), asked, answer, tell, link };
}

test('only the main window gets files, the clipboard and secrets', () => {
  const own = ['getStatByPath', 'getClipboardPaths', 'secrets'];
  expect(Object.keys(open(true).bridge)).toEqual(expect.arrayContaining(own));
  expect(Object.keys(open().bridge).filter((name) => own.includes(name))).toEqual([]);
});

test('answers come back on names that never repeat', async () => {
  const { bridge, asked } = open();
  await Promise.all([bridge.send('a'), bridge.send('b', 1)]);
  const names = asked.map(({ callbackId }) => callbackId);
  expect(names).toEqual([expect.stringMatching(/^cb_1_\d+$/), expect.stringMatching(/^cb_2_\d+$/)]);
  expect(asked[1]).toMatchObject({ type: 'b', data: 1 });
});

test('a listener gets the event first and can be taken off by itself', () => {
  const { bridge, tell, link } = open();
  const listener = vi.fn();
  bridge.hostChannel.on('setting', listener);
  bridge.hostChannel.on('checkUpdate', listener);
  tell('setting', 'true');
  expect(listener).toHaveBeenCalledWith(
    expect.objectContaining({ sender: expect.anything() }),
    'true',
  );
  // The event's sender must lead back to the link's `answer`, with the name and value unchanged.
  listener.mock.lastCall?.[0].sender.send('mcb_1_1', 'answer');
  expect(link.answer).toHaveBeenCalledWith('mcb_1_1', 'answer');

  bridge.hostChannel.removeListener('setting', listener);
  tell('setting', 'true');
  tell('checkUpdate', 'true');
  // One call from the first `setting` and one from `checkUpdate`; the `setting` after the removal
  // isn't heard.
  expect(listener).toHaveBeenCalledTimes(2);
});

test('a page hears of each attempt to close its window until it lets go', async () => {
  const { bridge, asked, tell } = open();
  const cbk = vi.fn();
  // Both calls start before the host has answered. The second is refused in the page itself, which
  // is why only one request goes out.
  const [bound, again] = await Promise.all([bridge.onBeforeClose(cbk), bridge.onBeforeClose(cbk)]);
  expect(bound).toEqual({ errCode: 0 });
  expect(again).toEqual({ errCode: -1, errMsg: '不可重复绑定同一个回调！' });
  expect(asked).toHaveLength(1);

  // The name sent to the host as data is the end of the channel on which its notices come.
  const notice = `onBeforeClose_cbk_${asked[0]?.data}`;
  tell(notice);
  expect(cbk.mock.calls).toEqual([[]]);
  await bridge.offBeforeClose(cbk);
  tell(notice);
  expect(cbk).toHaveBeenCalledTimes(1);
  expect(await bridge.offBeforeClose(cbk)).toEqual({ errCode: -1, errMsg: '回调未绑定！' });
});

test('a block that the host refuses binds nothing', async () => {
  const { bridge, answer } = open();
  const cbk = () => {};
  // Holds for one request only. The second binding gets the usual consent, and would fail as a
  // repeated one if the refused callback were still stored.
  answer.mockReturnValueOnce({ errCode: -1 });
  expect(await bridge.onBeforeClose(cbk)).toEqual({ errCode: -1 });
  expect(await bridge.onBeforeClose(cbk)).toEqual({ errCode: 0 });
});

test('files tell the main window where they lie, and no other', () => {
  vi.stubGlobal('window', {});
  // Without media devices the screen picker isn't installed, so the empty object is enough.
  vi.stubGlobal('navigator', {});
  const { link } = open();
  const pathIn = (isMainWindow: boolean) => {
    install(link, { ...facts, isMainWindow }, process.versions);
    return new File([], 'a.txt').path;
  };
  // The order matters: the main window's `path` is defined on the shared prototype of `File` and
  // stays there, so the other window has to be tried first.
  expect([pathIn(false), pathIn(true)]).toEqual([undefined, '/home/a.txt']);
  vi.unstubAllGlobals();
});
