// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { GroupRecord } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, startStore } from '../../store/store.fake';

// `start` switches to a fake clock late in its work and awaits several things before that, so the
// real clock must be back before the next test.
afterEach(() => {
  cleanup();
  clearPage();
  vi.useRealTimers();
});

/**
 * The body travels as JSON text inside the record, so the words show only if it is parsed. Unless
 * a test says otherwise, operator "5" has put the message there, which is not the user "1".
 */
const info = (message_id: string, words: string, operator_id = '5'): Rec => ({
  message_id,
  operator_id,
  message_info: JSON.stringify({ r: { type: '1' }, dt: [{ txt: { v: words } }] }),
});

/** A group with a stuck message, open for the user "1". */
async function start(permissions: string, operator?: string, arrival = Promise.resolve()) {
  // The listeners belong to one `start`. `off` is a bare stub and takes nothing out of this list.
  const listeners: ((push: Rec) => void)[] = [];
  const cancel = vi.fn(async (_request: Rec) => answered());
  const fetch = vi.fn(async (_request: Rec) => {
    // Holds the answer back while `arrival` is pending, so that a test can remove or correct a
    // message between the request and its answer.
    await arrival;
    // The words come with escaped angle brackets and are expected on the page as `<b>`. The second
    // entry has an id but no content, and nothing of it may show.
    const message_infos = [info('70', '&lt;b&gt;', operator), { message_id: '71' }];
    return answered({ datas: { message_infos } });
  });
  const { action, state } = await startStore({
    action: { userInfo: { getUserData: async () => ({ name: 'Li' }) } } as object,
    io: {
      msg: {
        GoGetStickMessage: fetch,
        GoCancelStickMessage: cancel,
        // Pinning is answered with "-3", so the words expected after `stick` can come only from
        // the next fetch.
        GoStickMessage: async () => answered({}, '-3'),
        ToMsgStickNotice: {
          // `push` returns the new length, so the first listener gets the key "1" and the second
          // "2".
          on: (listener: never) => String(listeners.push(listener)),
          off: vi.fn(),
          trigger(push: Rec) {
            for (const listener of listeners) listener(push);
          },
        },
      },
    } as object,
  });
  action.session.update({ key: '9', value: { id: '9', type: '2' } });
  const group: Partial<GroupRecord> = { id: '9', permissions };
  runInAction(() => state.group.groupInfo.set('9', group as GroupRecord));
  const { StickMsgs } = await import('.');
  // The store and the component's module are loaded on the real clock. The fake one must stand
  // before `render`, because the component sets its timer when it mounts.
  vi.useFakeTimers();
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const shown = render(<StickMsgs id="9" type="2" />).container;
  // These 2000 ms are just what `useStuck` waits before it asks. When `start` returns, the request
  // has gone out, and with a pending `arrival` it is still open.
  await act(() => vi.advanceTimersByTimeAsync(2000));
  const push = (event: number, conversation_id: string, message_infos?: Rec[]) =>
    act(async () => {
      const content = { event, datas: { conversation_id, message_infos } };
      for (const listener of listeners) listener({ push_msg: { content } });
    });
  const { stickMessage: stick, noteChange } = action.message;
  return { shown, cancel, fetch, push, stick, noteChange };
}

test('what everybody shall see stays on top until somebody takes it away', async () => {
  const { shown, push } = await start('110');
  expect(shown.textContent).toBe('Li 置顶了<b>');
  // The first notice concerns another group and the second names no messages, so neither may
  // change what group "9" shows.
  await push(1, '8', [info('72', 'elsewhere')]);
  await push(0, '9');
  expect(shown.textContent).toContain('<b>');
  // An added list replaces the kept one: once "72" is taken away below, "70" doesn't come back and
  // the text is empty.
  await push(1, '9', [info('72', 'newer')]);
  expect(shown.textContent).toBe('Li 置顶了newer');
  await push(0, '9', [{ message_id: '72' }]);
  expect(shown.textContent).toBe('');
});

test('what the user puts there is shown, also when the answer was lost', async () => {
  const { shown, fetch, stick } = await start('110');
  // Holds for one call only. The fetch made by `start` has already been answered with "70", so
  // this answer goes to the request that follows the pinning.
  fetch.mockResolvedValueOnce(answered({ datas: { message_infos: [info('72', 'newer')] } }));
  const request = { conversation_id: '9', conversation_type: '2', message_ids: '72' };
  await act(async () => void (await stick(request)));
  expect(shown.textContent).toBe('Li 置顶了newer');
});

test('what was taken away while it was asked for doesn’t come back', async () => {
  let arrive = (): void => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  const { shown, push } = await start('110', '5', arrival);
  // The answer still lists "70" when it arrives, so it has to be checked against removals that
  // were pushed after the request.
  await push(0, '9', [{ message_id: '70' }]);
  arrive();
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(shown.textContent).toBe('');
});

test('what was corrected while it was asked for stands there corrected', async () => {
  let arrive = (): void => {};
  const arrival = new Promise<void>((resolve) => (arrive = resolve));
  const { shown, noteChange } = await start('110', '5', arrival);
  // Nothing is shown yet that could be corrected; the change has to be remembered and laid over
  // the older words in the answer.
  noteChange('70', { r: { type: '1' }, dt: [{ txt: { v: 'corrected' } }] });
  arrive();
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(shown.textContent).toBe('Li 置顶了corrected');
});

// The last column says whether a question comes first. The user is "1", so operator "5" stands for
// somebody else and "1" for the user himself.
test.each([
  ['a member removes what another has put there', '110', '5', false],
  ['a member removes his own', '110', '1', true],
  ['a manager removes it for all', '109', '5', true],
])('%s', async (_, role, operator, isAsked) => {
  const { shown, cancel } = await start(role, operator);
  await act(async () => void fireEvent.click(screen.getByTitle('移除该置顶消息')));
  expect(screen.queryByText('确定为当前群成员移除置顶吗？') !== null).toBe(isAsked);
  // With a question nothing may be sent before it is confirmed; without one the click itself sends
  // the request.
  expect(cancel).toHaveBeenCalledTimes(isAsked ? 0 : 1);
  if (isAsked) await act(async () => void fireEvent.click(screen.getByText('确定')));
  expect(cancel.mock.lastCall?.[0]).toMatchObject({ conversation_id: '9', message_ids: '70' });
  await act(() => vi.advanceTimersByTimeAsync(100));
  expect(shown.textContent).toBe('');
});
