// @vitest-environment jsdom
import { fireEvent, screen, waitFor } from '@testing-library/dom';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Rec } from '../../shared/values/read';
import { event } from '../event/bus';
import { startUpdater } from './updater';
import { isNewerBuild } from './versions';

/**
 * Serves as both state and actions of the store, so what feed.ts writes through setVersionInfo is
 * what the updater reads back. The download list stays empty, so no package is ever ready to
 * install here.
 */
const file = vi.hoisted(() => ({
  versionInfo: {} as Rec,
  downloadInfo: new Map(),
  setVersionInfo: (info: Rec) => Object.assign(file.versionInfo, info),
}));
vi.mock('../store', () => ({ store: { state: { file }, action: { file } } }));

const HOUR = 3_600_000;
const OFFER = { client_ver: '9.0.0', homepage: 'https://a/p', description: 'faster' };
/**
 * Read only when the answer's json() is called, so assigning a new feed changes what the next
 * request finds.
 */
let feed: Rec = {};
const asked = vi.fn(async () => ({ ok: true, json: async () => feed }));

beforeEach(() => {
  localStorage.clear();
  vi.stubGlobal('fetch', asked.mockClear());
  vi.stubGlobal('versions', { client: '6.13.6' });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
  event.handles = {};
  document.body.replaceChildren();
});

// Parts compare as numbers, so 2.10.0 beats 2.9.9, and a missing part equals 0. The build time
// decides only between equal versions, and only if both are known: 9 beats 8, but 9 against 0
// proves nothing.
test.each([
  ['2.10.0', 0, '2.9.9', 0, true],
  ['2.3', 0, '2.3.0', 0, false],
  ['2.2.9', 9, '2.3.0', 8, false],
  ['2.3.0', 9, '2.3.0', 8, true],
  ['2.3.0', 0, '2.3.0', 8, false],
  ['2.3.0', 9, '2.3.0', 0, false],
])('%s of %d is newer than %s of %d: %s', (version, time, running, since, expected) => {
  expect(isNewerBuild({ version, time }, { version: running, time: since })).toBe(expected);
});

const offered = () => screen.queryByRole('dialog');
const press = (name: string) => fireEvent.click(screen.getByRole('button', { name }));

/** What one start of the client makes of the feed. */
async function start(offer: Rec): Promise<() => void> {
  feed = offer;
  // One test starts the updater several times, so the new request is counted from here and not
  // from zero.
  const before = asked.mock.calls.length;
  const stop = startUpdater();
  await waitFor(() => expect(asked).toHaveBeenCalledTimes(before + 1));
  // The request having been made doesn't mean that its answer has been handled. The pause lets a
  // dialog appear, without which finding none would prove nothing.
  await new Promise((resolve) => setTimeout(resolve, 20));
  return stop;
}

test('who declines a version isn’t asked again until it is newer, must be, or he asks himself', async () => {
  const stopFirst = await start(OFFER);
  // Declining stores 9.0.0 as skipped, which the second start reads.
  press('以后再说');
  await waitFor(() => expect(offered()).toBeNull());
  stopFirst();

  const stopSecond = await start(OFFER);
  expect(offered()).toBeNull();
  // A check the user calls for goes past isWanted, so the skipped version is offered all the same.
  event.emit('checkUpdate');
  await screen.findByRole('dialog');
  press('以后再说');
  await waitFor(() => expect(offered()).toBeNull());
  stopSecond();

  // Stopping at once leaves the open dialog in place, since it only ends the timer and the
  // listeners.
  (await start({ ...OFFER, client_ver: '9.0.1' }))();
  expect(offered()).not.toBeNull();
  press('以后再说');
  await waitFor(() => expect(offered()).toBeNull());

  // The version is the skipped one, but enforcing it overrides that and leaves out the button for
  // later.
  (await start({ ...OFFER, client_ver: '9.0.1', enforce: true }))();
  expect(screen.getAllByRole('button').map(({ textContent }) => textContent)).toEqual(['下载升级']);
});

test('a damaged note of the last offer keeps nobody from the next', async () => {
  // An object where a version text belongs counts as nothing skipped.
  localStorage.setItem(`${location.pathname}jump-ver`, '{"a":1}');
  const stop = await start(OFFER);
  expect(offered()).not.toBeNull();
  stop();
});

test('a feed that can’t be read is asked again ten minutes later, and nobody hears of it', async () => {
  // Must come before startUpdater, or the poll would wait on the real clock.
  vi.useFakeTimers();
  asked.mockRejectedValue(new Error('offline'));
  const stop = startUpdater();
  await vi.advanceTimersByTimeAsync(HOUR);
  // One request at the start and six more at 10, 20 and so on up to 60 minutes.
  expect(asked).toHaveBeenCalledTimes(7);
  expect(offered()).toBeNull();
  stop();
  await vi.advanceTimersByTimeAsync(HOUR);
  expect(asked).toHaveBeenCalledTimes(7);
});
