// @vitest-environment jsdom
import { Component } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage, fakePage } from '../page/page.fake';
import {
  addItemViewMethods,
  checkRefreshToken,
  clearOuterSelection,
  createEl,
  getColor,
  getFileExt,
  getSelectionEls,
  getWebMapUrl,
  hasTangent,
  type ItemView,
  isImgFile,
  isItemHidden,
  preprocessUrl,
  preventRepeatClick,
  type ShowConf,
  scalingImage,
  supUrlProtocol,
  verifyFileUrl,
} from './index';

// Vitest moves this call above the imports, so the address functions already read the fake map
// when they load.
vi.mock('../../../settings.json', () => ({ default: { webMap: 'https://map.example' } }));

// Noon is the moment that the expiry times below are measured from. The faked timers also hold
// back delayed calls until a test advances the clock.
beforeEach(() => vi.useFakeTimers({ now: new Date('2024-05-15T12:00:00') }));
afterEach(() => {
  vi.useRealTimers();
  clearPage();
});

test.each([
  ['a.example/x', 'http://a.example/x'],
  ['//a.example', 'https://a.example'],
  ['zelvox://chat', 'zelvox://chat'],
  ['', ''],
])('%s with its protocol', (address, full) => expect(supUrlProtocol(address)).toBe(full));

// Thirty seconds ahead is less than the minute required, two minutes are enough. Without a
// readable expiry the difference is NaN, which is not below the limit, so the address is kept. The
// "e" of "size" doesn't count, as no separator stands before it.
test.each([
  ['/f?e=20240515T120030&x=1', false],
  ['/f?x=1|e=20240515T110000', false],
  ['/f?x=1&e=20240515T120200', true],
  ['/f?e=T', true],
  ['/f?e=1715745600', true],
  ['/f?size=20200101T000000', true],
])('the file address %s', (address, holds) => {
  expect(verifyFileUrl(address)).toBe(holds ? address : '');
});

test('the map opens at the place, whatever its name', () => {
  // The "&" in the name has to arrive as %26, or it would begin a parameter of its own.
  expect(getWebMapUrl('西湖&a=1', 120.1, 30.2)).toMatch(
    /^https:\/\/map\.example\/regeo\?lng=120\.1&lat=30\.2&name=%E8%A5%BF%E6%B9%96%26a%3D1$/,
  );
});

test('host names are filled in by the login, when there is one', () => {
  expect(preprocessUrl('<web>/x')).toBe('<web>/x');
  fakePage({ action: { loginInfo: { preprocessUrl: (url = '') => url.replace('<web>', '//a') } } });
  expect(preprocessUrl('<web>/x')).toBe('//a/x');
});

test('file names tell what they are', () => {
  expect([getFileExt('a.b.PDF'), getFileExt('none'), getFileExt()]).toEqual([
    'pdf',
    undefined,
    undefined,
  ]);
  expect([isImgFile('A.JPEG'), isImgFile('a.svg'), isImgFile()]).toEqual([true, false, false]);
});

// 1000 × 10 shrinks by 0.2 to 200 × 2, then the minimum lifts the height alone to 30. 10 × 10 is
// never enlarged by the scale, only by the minimum.
test.each([
  [
    [400, 100, 200, 200, 30, 30],
    [200, 50],
  ],
  [
    [100, 400, 200, 200],
    [50, 200],
  ],
  [
    [10, 10, 200, 200, 30, 30],
    [30, 30],
  ],
  [
    [1000, 10, 200, 200, 30, 30],
    [200, 30],
  ],
] as const)('a picture scaled by %j', ([width, height, boxWidth, boxHeight, ...least], size) => {
  const scaled = scalingImage(width, height, boxWidth, boxHeight, ...least);
  expect([scaled.width, scaled.height]).toEqual(size);
});

test('colours are completed', () => {
  expect(['f0a', 'ff00aa', '#fff', 'red'].map(getColor)).toEqual([
    '#ff00aa',
    '#ff00aa',
    '#fff',
    'red',
  ]);
});

// The code may be a text or a number, at the top or inside "res". The second invalid answer comes
// at 300 ms and the fetch at 800, so the wait of 500 ms starts again with each one.
test('three invalid tokens fetch one new token', () => {
  const refreshToken = vi.fn();
  fakePage({ action: { loginInfo: { refreshToken } } });
  expect(checkRefreshToken({ err_code: '0' })).toBe(false);
  expect(checkRefreshToken({ err_code: '10000007' })).toBe(true);
  vi.advanceTimersByTime(300);
  expect(checkRefreshToken({ res: { err_code: 10000007 } })).toBe(true);
  vi.advanceTimersByTime(499);
  expect(refreshToken).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect(refreshToken.mock.calls).toEqual([[true]]);
});

test('a double click counts once', () => {
  const link = document.createElement('a');
  const counted = vi.fn();
  // A repeated click makes the function answer true, which keeps the counter from running. The
  // clicks fall at 0, 400 and 1100 ms.
  link.addEventListener('click', (event) => preventRepeatClick(event) || counted());
  for (const wait of [0, 400, 700]) {
    vi.advanceTimersByTime(wait);
    link.click();
  }
  expect(counted).toHaveBeenCalledTimes(2);
});

test('boxes that only touch do not overlap', () => {
  const box = (left: number, top: number) => ({ left, top, right: left + 10, bottom: top + 10 });
  expect(hasTangent(box(0, 0), box(9, 9))).toBe(true);
  expect(hasTangent(box(0, 0), box(10, 0))).toBe(false);
});

test('a temporary link is clicked and gone', () => {
  // The default is prevented so that the click doesn't set off a navigation in jsdom.
  const clicked = vi.fn((event: Event) => event.preventDefault());
  const link = createEl({ attrs: { href: 'x', download: undefined }, events: { click: clicked } });
  expect(clicked).toHaveBeenCalledOnce();
  expect(link.isConnected).toBe(false);
  expect(link.getAttributeNames()).toEqual(['href']);
});

/**
 * The list is never mounted, and React's own setState would then change nothing, so this one
 * writes the state directly. Replacing it whole is enough, as showConf is its only entry.
 */
class List extends Component<unknown, { showConf?: ShowConf }> implements Partial<ItemView> {
  declare setShowConf?: ItemView['setShowConf'];
  override setState(state: { showConf?: ShowConf }) {
    this.state = state;
  }
}

test('a long list draws what is seen and five rows around it, once scrolling has stopped', () => {
  const view = new List({});
  addItemViewMethods(view);
  const box = document.body.appendChild(document.createElement('ul'));
  // jsdom does no layout, so the height has to be set by hand. The box must also be in the
  // document, since a detached list is ignored.
  Object.defineProperty(box, 'clientHeight', { value: 520 });
  box.scrollTop = 520;
  view.setShowConf?.(box);
  const hidden = () => [4, 5, 25, 26].map((row) => isItemHidden(view, row));
  // The initial rows 0 to 20 still hold. After the wait, 520 / 52 gives 10 rows in view from row
  // 10 on, and five spare ones on both sides make it 5 to 25.
  expect(hidden()).toEqual([false, false, true, true]);
  vi.advanceTimersByTime(150);
  expect(hidden()).toEqual([true, false, false, true]);
});

test('a selection that reaches out of its box is dropped', () => {
  document.body.innerHTML = '<p id="in">inside</p><p id="out">outside</p>';
  const [inside, outside] = document.querySelectorAll('p');
  if (!inside?.firstChild || !outside?.firstChild) throw new Error('no text');
  getSelection()?.setBaseAndExtent(inside.firstChild, 1, inside.firstChild, 3);
  clearOuterSelection(inside);
  // Offsets 1 to 3 of "inside" are "ns": a selection within the box survives.
  expect(getSelectionEls().textContent).toBe('ns');
  getSelection()?.setBaseAndExtent(inside.firstChild, 1, outside.firstChild, 3);
  clearOuterSelection(inside);
  expect(getSelectionEls().childNodes).toHaveLength(0);
});
