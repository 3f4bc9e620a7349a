// @vitest-environment jsdom
import { runInAction } from 'mobx';
import { expect, test } from 'vitest';
import { mainInfoState } from '../store/main-info/state';
import { badgeOf, layoutNavs, type NavEntry, roomFor } from './nav-entries';

/**
 * `layoutNavs` walks `sortArr`, so a key has to stand there as well as among the items to be laid
 * out.
 */
function stateWith(keys: string[]) {
  const state = mainInfoState();
  runInAction(() => {
    state.mainNavs = keys.map((key) => ({ key, title: key, mark: 0, show: true }));
    state.navConfs = { ...state.navConfs, sortArr: keys };
  });
  return state;
}

const keysOf = (entries: NavEntry[]) => entries.map(({ item }) => item.key).join();

test('a hidden item goes to the others though there is room, and what does not fit stays resident', () => {
  const state = stateWith(['a', 'b', 'c', 'd']);
  runInAction(() => {
    state.navConfs = { ...state.navConfs, hideConf: { a: 1 } };
  });
  // A hidden item uses up no room: 'a' is passed over, 'b' and 'c' fill the 2 places, and 'd'
  // finds none.
  const { head, resident, others } = layoutNavs(state, 2);
  expect([keysOf(head), keysOf(resident), keysOf(others)]).toEqual(['b,c', 'd', 'a']);
});

test('an app that stands for a built-in item carries its mark and is open with it', () => {
  const state = stateWith(['contact']);
  runInAction(() => {
    state.mainNavs = state.mainNavs.map((item) => ({ ...item, mark: 3, show: false }));
    state.centerNavs = [{ key: '9', title: 'People', mark: 0, bindKey: 'contact' }];
    state.navConfs = { ...state.navConfs, sortArr: ['contact', '9'] };
    state.currNav = { key: 'contact', opts: {} };
  });
  // The built-in item is not shown and gets no entry, yet the app takes the 3 from it in place of
  // its own 0. It is active because its `bindKey` is the open key.
  expect(layoutNavs(state, 4).head).toMatchObject([{ active: true, mark: 3, needsBadge: true }]);
});

// 250 / 50 fits 5. With a sixth item one place goes to "more", which leaves 4; at a height of 10
// that is the only place, and 0 remain.
test.each([
  [{ items: 5, itemHeight: 50, free: 250 }, 5],
  [{ items: 6, itemHeight: 50, free: 250 }, 4],
  [{ items: 6, itemHeight: 50, free: 10 }, 0],
])('%o leaves room for %i', (sizes, room) => expect(roomFor(sizes)).toBe(room));

// A mark shown as a dot adds nothing to the sum; `num` then falls back to 1, since a badge of 0
// would not be drawn.
test.each([
  [
    [
      { mark: 3, showsNumber: true },
      { mark: 0, showsNumber: true },
    ],
    { num: 3, showNum: true },
  ],
  [[{ mark: 1, showsNumber: false }], { num: 1, showNum: false }],
  [[{ mark: 0, showsNumber: true }], { num: 0, showNum: false }],
])('the badge for %o', (entries, badge) => {
  const full = entries.map((entry) => ({ ...entry, needsBadge: true }) as NavEntry);
  expect(badgeOf(full)).toEqual(badge);
});
