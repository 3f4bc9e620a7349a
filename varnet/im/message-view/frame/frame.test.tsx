// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { GroupRecord, MessageBody, MessageRecord } from '../../../shared/types';
import { startStore } from '../../store/store.fake';

// The components are unmounted before the page they read from is cleared.
afterEach(() => {
  cleanup();
  clearPage();
  vi.useRealTimers();
});

interface Given extends Omit<Partial<MessageRecord>, 'msg'> {
  msg?: MessageBody;
  isCollection?: boolean;
  sender?: string;
}

/** Draws a text of user 5, in group 20 unless told otherwise. */
async function start() {
  // The alias differs from the name 李四 that the messages carry, so a test can tell which of the
  // two was drawn.
  const page = await startStore({ aliases: { 5: { alias: '小李' } } });
  Object.assign(globalThis.__zxMainStore__?.state.userInfo ?? {}, {
    workInfo: new Map([['5', { dn: '客户端组', ws: '' }]]),
  });
  // Imported only after the store has started; an import at the top would run these modules before
  // it.
  const { MessageItem } = await import('../message-item');
  const draw = ({ msg, isCollection, sender = '5', ...more }: Given = {}) => {
    // What a test gives is spread last, so it names only the fields that matter to it and the
    // others keep their defaults.
    const u = { uid: sender, n: '李四', ...msg?.u };
    const r = { type: '1', ...msg?.r };
    const data = { serverId: '9', groupId: '20', fromId: sender, time: 1, ...more };
    const { container } = render(
      <MessageItem
        data={{ ...data, msg: { dt: [{ txt: { v: '好' } }], r, u } }}
        isCollection={isCollection}
        sessionData={isCollection ? undefined : { id: '20', type: '2' }}
      />,
    );
    // Searched in the container of this very render, so that several draws in one test don't get
    // mixed up.
    const item = container.querySelector('.im-content-list-item');
    return { item, names: item?.querySelector('.msg-sender')?.textContent ?? '' };
  };
  return { ...page, draw };
}

test('others are called as the user calls them, and oneself isn’t named', async () => {
  const { draw, bus, state } = await start();
  const mention = vi.fn();
  bus.on('msgAtSelected', mention);
  // The time is one second after the epoch, which falls in 1970 or, west of Greenwich, in 1969.
  // The pattern stops at 19 to hold in every time zone.
  expect(draw().names).toMatch(/^小李19/);
  // Has to come before the next draw, as getByText throws when two elements match.
  fireEvent.click(screen.getByText('小李'));
  // The mention carries the name from the message and not the alias that was clicked.
  expect(mention).toHaveBeenCalledWith({ uid: '5', name: '李四' });
  expect(draw({ msg: { u: { t: 'bot' } } }).names).toContain('数字人');

  const own = draw({ sender: '1' });
  // Without a name the line begins with the date. In a collection, below, the same sender is named
  // and isn't marked as oneself.
  expect(own.names).toMatch(/^19/);
  expect(own.item?.classList.contains('is-self')).toBe(true);
  const shown = draw({ sender: '1', isCollection: true });
  expect(shown.names).toMatch(/^李四/);
  expect(shown.item?.classList.contains('is-self')).toBe(false);

  runInAction(() => {
    // The department appears only after the group asks for it.
    state.group.groupInfo.set('20', { id: '20', isShowDept: '1' } as GroupRecord);
  });
  expect(draw().names).toContain('客户端组');
});

// An mts of 0 and a pin with action 2 leave no mark, while an mts counts both as a number and as a
// string.
test.each([
  [{ mts: 0, pin: { action: 2 } }, undefined],
  [{ mts: 9 }, '已编辑'],
  [{ mts: '9', pin: { action: 1 } }, '已编辑已标记'],
])('%j is marked %s', async (r, expected) => {
  const { draw } = await start();
  const marksOf = ({ item }: ReturnType<typeof draw>) =>
    item?.querySelector('.msg-bottom-marks')?.textContent;
  // An expected undefined means that the element for the marks is absent, not merely empty.
  expect(marksOf(draw({ msg: { r } }))).toBe(expected);
  expect(marksOf(draw({ msg: { r }, isCollection: true }))).toBeUndefined();
});

test('what was deleted here keeps its place unseen', async () => {
  const { draw, state } = await start();
  const { item } = draw();
  // Deleted after the first draw, so this also checks that the frame observes the store and draws
  // itself again.
  act(() => runInAction(() => state.message.delMsgIds.set('9', 1)));
  expect(item?.classList.contains('is-deleted-msg')).toBe(true);
});

test('a double click on somebody’s picture opens the conversation', async () => {
  const { draw, bus } = await start();
  const open = vi.fn();
  bus.on('createSessionIm', open);
  const picture = draw().item?.querySelector('.avatar');
  // fireEvent sends the double click alone, without the two clicks a browser would send before it.
  if (picture) fireEvent.doubleClick(picture);
  expect(open).toHaveBeenCalledWith({ type: '1', sessionId: '5', _by: 'search' });
});
