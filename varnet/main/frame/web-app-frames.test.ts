/*
 * Checks which frames WebAppFrames hands out as the user goes from tab to tab. Each draw stands
 * for one rendering with the open tab's options. The key tells frames apart: the same key means
 * the loaded app lives on. With draw, apps that were asked to go never answer; show lets them all
 * agree first.
 */
import { expect, test, vi } from 'vitest';
import type { NavOptions } from '../store/main-info/state';
import { WebAppFrames } from './web-app-frames';

/**
 * Neither appid nor url, so this tab has no id and no frame of its own.
 */
const MESSAGES: NavOptions = {};
/**
 * The token_expire_minutes make the difference: they keep this app loaded, while the next one
 * lacks them.
 */
const kept: NavOptions = { appid: '7', url: 'https://a.example/', token_expire_minutes: 60 };
const passing: NavOptions = { appid: '8', url: 'https://b.example/' };

function panel() {
  const leave = vi.fn();
  const frames = new WebAppFrames(() => {});
  const draw = (opts: NavOptions) =>
    frames.frames({ opts, leave }).map(({ id, key, hide, leaving, onClose, onGone }) => ({
      id,
      key,
      hide,
      leaving,
      isLeaving: leaving !== undefined,
      onClose,
      onGone,
    }));
  /** Apps that have to go agree. */
  const show = (opts: NavOptions) => {
    // The first drawing finds out who is asked to go; the second is needed because each onGone
    // changes the set of frames.
    for (const { isLeaving, onGone } of draw(opts)) if (isLeaving) onGone?.();
    return draw(opts);
  };
  return { frames, leave, draw, show };
}

test('an app whose sign-on holds stays loaded under other tabs; any other starts afresh', () => {
  const { show } = panel();
  const [first] = show(kept);
  expect(show(passing)).toMatchObject([
    { id: '7', hide: true },
    { id: '8', hide: false },
  ]);
  expect(show(MESSAGES)).toMatchObject([{ id: '7', hide: true }]);
  expect(show({ ...kept })).toMatchObject([{ key: first?.key, hide: false }]);
});

test('an app whose user stays with it is there when he comes back, and begins afresh once it agrees', () => {
  const { draw, show } = panel();
  const [first] = draw(passing);
  expect(draw(MESSAGES)).toMatchObject([{ key: first?.key, hide: true, isLeaving: true }]);
  // Each copy is a new object and so counts as a new opening. Coming from another tab, it takes
  // the request to go back; the next copy, opened while the app is already in front, asks again.
  expect(draw({ ...passing })).toMatchObject([{ key: first?.key, hide: false, isLeaving: false }]);
  const again = { ...passing };
  expect(draw(again)).toMatchObject([{ key: first?.key, hide: false, isLeaving: true }]);
  expect(show(again)).toMatchObject([{ id: '8', hide: false, isLeaving: false }]);
});

test('who has stayed with an app is asked again when he opens it anew', () => {
  const { draw } = panel();
  draw(kept);
  // h5Resso ends the kept frame, which is wish 1, and opening the app asks once more, so the first
  // drawing shows 2. The later openings show 3 and 4.
  const wishes = [1, 2].map(() => draw({ ...kept, h5Resso: true })[0]?.leaving);
  draw(MESSAGES);
  wishes.push(draw({ ...kept, h5Resso: true })[0]?.leaving);
  expect(new Set(wishes).size).toBe(3);
  expect(wishes).not.toContain(undefined);
});

/**
 * The same app as kept, but h5Resso drops its frame from the kept ones.
 */
const expired = { ...kept, h5Resso: true };
const other: NavOptions = { appid: '9', url: 'https://d.example/' };
const second: NavOptions = { ...kept, appid: '10' };

test.each([
  ['its sign-on has run out', [kept, second, MESSAGES, expired, second, expired]],
  ['its user has stayed with two', [passing, other, passing, other, kept, passing]],
])('no frame moves in the page, where it would be loaded anew: %s', (_, way) => {
  const { draw } = panel();
  let before: (string | undefined)[] = [];
  for (const opts of way) {
    const ids = draw({ ...opts }).map(({ id }) => id);
    // Nobody agrees to go here, so no frame may vanish: the earlier ids must open the new list,
    // with additions only behind them.
    expect(ids.slice(0, before.length)).toEqual(before);
    before = ids;
  }
});

test('a sign-on that has run out brings a new frame', async () => {
  const { show } = panel();
  const [first] = show(kept);
  // A key is made of the id and the time in milliseconds; without the pause both frames could get
  // the same one.
  await new Promise((resolve) => setTimeout(resolve, 2));
  const [second] = show({ ...kept, h5Resso: true });
  expect(second?.key).not.toBe(first?.key);
});

test('an app that closes itself leaves its tab and its frame', () => {
  const { leave, show } = panel();
  show(kept)[0]?.onClose?.();
  expect(leave).toHaveBeenCalled();
  expect(show(MESSAGES)).toEqual([]);
});

test('an app that closes itself out of sight leaves the user where he is', () => {
  const { leave, show } = panel();
  show(kept);
  // The messages are open now, so the app that closes is the hidden one and its id isn't that of
  // the open tab.
  show(MESSAGES)[0]?.onClose?.();
  expect(leave).not.toHaveBeenCalled();
  expect(show(MESSAGES)).toEqual([]);
});

test('an app is loaded ahead once, out of sight', () => {
  const { frames, show } = panel();
  frames.preload('vantry', 'https://c.example/', { loading: true });
  frames.preload('vantry', 'https://c.example/', { loading: true });
  expect(show(MESSAGES)).toMatchObject([{ id: 'vantry', hide: true }]);
});

test('drawing the same tab again keeps its frame', () => {
  const { show } = panel();
  // Both calls pass the very same object, which counts as the same state, unlike a copy.
  expect(show(passing)[0]?.key).toBe(show(passing)[0]?.key);
});
