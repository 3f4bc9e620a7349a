// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { afterEach, expect, test } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { answered, startStore } from '../../store/store.fake';

afterEach(() => {
  cleanup();
  clearPage();
});

test.each([
  ['goes back where it was', undefined, '7'],
  ['goes back where it was, also when it was pressed again', undefined, '7', true],
  ['stays where another device has put it', { isTop: '1', topTime: '9' }, '9'],
])('a conversation whose pin is refused %s', async (_, news, topTime, isHasty = false) => {
  let refuse = (): void => {};
  const refusal = new Promise<ReturnType<typeof answered>>((resolve) => {
    refuse = () => resolve(answered({}, '1'));
  });
  const { action, state } = await startStore({
    mainInfo: { locaIdxDb: false },
    io: { sessionList: { GoUpSessionSetting: () => refusal } },
  });
  const session = { id: '5', type: '1', isTop: '1', topTime: '7', isCall: '0' };
  action.session.update({ key: '5', value: session });
  const { OwnSettings } = await import('./own-settings');
  const shown = state.session.sessionInfo.get('5');
  if (shown) render(<OwnSettings session={shown} pinTitle="pin" />);
  const known = () => state.session.sessionInfo.get('5')?.topTime;

  const pin = screen.getAllByRole('switch')[0] as HTMLElement;
  fireEvent.click(pin);
  expect(known()).toBe('0');
  if (isHasty) fireEvent.click(pin);
  if (news) action.session.takeNotice('5', news);
  await act(async () => refuse());
  expect(known()).toBe(topTime);
});
