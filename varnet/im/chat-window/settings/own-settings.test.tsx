// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test, vi } from 'vitest';
import { mainState } from '../../../shared/page';
import { clearPage } from '../../../shared/page/page.fake';
import { answered, startStore } from '../../store/store.fake';

afterEach(() => {
  cleanup();
  clearPage();
});

type Answer = ReturnType<typeof answered>;

/** A pinned conversation and its settings, at a server that answers like this. */
async function start(GoUpSessionSetting: () => Promise<Answer>) {
  const page = await startStore({
    mainInfo: { locaIdxDb: false },
    io: { sessionList: { GoUpSessionSetting } },
  });
  const { action, state } = page;
  // Imported only after the store has started, because the module subscribes to the bus's logout
  // event while it loads.
  const { OwnSettings } = await import('./own-settings');
  const show = () => {
    const session = { id: '5', type: '1', isTop: '1', topTime: '7', isCall: '0' };
    action.session.update({ key: '5', value: session });
    const shown = state.session.sessionInfo.get('5');
    if (shown) render(<OwnSettings session={shown} pinTitle="pin" />);
  };
  show();
  // The first switch is the pin, the second one mutes.
  const press = () => fireEvent.click(screen.getAllByRole('switch')[0] as HTMLElement);
  const known = () => state.session.sessionInfo.get('5')?.topTime;
  return { ...page, show, press, known };
}

test.each([
  ['goes back where it was', undefined, '7'],
  ['goes back where it was, also when it was pressed again', undefined, '7', true],
  ['stays where another device has put it', { isTop: '1', topTime: '9' }, '9'],
])('a conversation whose pin is refused %s', async (_, news, topTime, isHasty = false) => {
  // A placeholder until the promise's executor, which runs at once, puts the real function here.
  let refuse = (): void => {};
  const refusal = new Promise<Answer>((resolve) => {
    refuse = () => resolve(answered({}, '1'));
  });
  const { action, press, known } = await start(() => refusal);
  press();
  // The pin is let go at once, while the server hasn't answered yet.
  expect(known()).toBe('0');
  // The second press pins it again with a new time. Both requests are refused, and the second
  // falls back on the outcome of the first, which is '7', not on the '0' that was shown between
  // them.
  if (isHasty) press();
  if (news) action.session.takeNotice('5', news);
  await act(async () => refuse());
  expect(known()).toBe(topTime);
});

test('a refused pin goes back, whatever was on its way when the last user logged out', async () => {
  const ask = vi.fn(async () => answered({}, '1'));
  // The first request is never answered; each later one is refused.
  ask.mockReturnValueOnce(new Promise(() => {}));
  const { bus, show, press, known } = await start(ask);
  press();
  cleanup();
  mainState()?.loginInfo.loginInfo.set('uid', '2');
  // Logging out clears the places that are still awaited. Otherwise the next refused pin would
  // fall back on the promise that never settles, and the time would stay at '0'.
  bus.emit('logout');
  // Puts the conversation back to its pinned state with time '7' and renders it anew for the next
  // user.
  show();
  await act(async () => press());
  expect(ask).toHaveBeenCalledTimes(2);
  expect(known()).toBe('7');
});
