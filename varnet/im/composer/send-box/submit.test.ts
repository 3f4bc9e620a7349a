// @vitest-environment jsdom
import { observable, runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { record } from '../../../shared/values/read';
import type { SendRequest } from '../../send';
import { startStore } from '../../store/store.fake';
import type { RichItem, RichValue } from '../editor';
import { messageOf } from './message';

const sendMessages = vi.fn(async (_request: SendRequest) => null);
vi.mock(import('../../send'), () => ({ sendMessages }));

const { message, session } = (await startStore()).action;
const sendModifyMessage = vi.spyOn(message, 'sendModifyMessage').mockResolvedValue(true);
const updateDrafts = vi.spyOn(session, 'updateDrafts').mockReturnValue();
const readDraft = vi.spyOn(session, 'readDraft');

afterEach(() => {
  window._msgInputCom = null;
  sendMessages.mockReset();
});

const text = (val: string): RichItem => ({ key: 'txt', val });
const picture = (mid: string): RichItem => ({ key: 'img', mid });
const shown = (value: unknown): string =>
  (Array.isArray(value) ? value : [value])
    .map(record)
    .map(({ val, mid }) => val ?? `<${mid}>`)
    .join('');

test.each([
  ['a text', [text('a < b & c')], '1', 'a &lt; b &amp; c'],
  ['a picture', [picture('1')], '4', '<1>'],
  ['both', [text('a & b'), picture('1'), text('c')], '19', 'a & b\n<1>\nc'],
  ['lines that break already', [text('a\n'), picture('1'), text('\nc')], '19', 'a\n<1>\nc'],
  ['pictures in a row', [picture('1'), picture('2')], '19', '<1>\n<2>'],
])('%s becomes a message of its kind', (_what, items, type, said) => {
  const { messageType, value } = messageOf(items, true);
  expect([messageType, shown(value)]).toEqual([type, said]);
});

/** The editor with a text in it; answers whether that is gone afterwards. */
async function submitted(more: Partial<RichValue> = {}): Promise<boolean> {
  const richValue = { txt: 'a', msgs: [text('a')], at: [], quote: null, modifyInfo: null, ...more };
  const [empty, takeAway] = [vi.fn(), vi.fn()];
  const others = { confirmEdit: vi.fn(), bringBack: vi.fn() };
  const editor = { sessionId: '5', richValue, state: richValue, empty, takeAway, ...others };
  Object.assign(window, { _msgInputCom: editor });
  const { submit } = await import('./submit');
  await submit('5');
  return empty.mock.calls.length + takeAway.mock.calls.length > 0;
}

test('what a rule refuses stays in the editor', async () => {
  sendMessages.mockImplementation(async ({ onRefused }) => {
    onRefused?.();
    return null;
  });
  expect(await submitted()).toBe(false);
  sendMessages.mockImplementation(async () => null);
  expect(await submitted()).toBe(true);
});

test('an edit that the server refuses stays too', async () => {
  sendModifyMessage.mockResolvedValueOnce(false);
  expect(await submitted({ modifyInfo: { id: '7' } })).toBe(false);
  expect(await submitted({ modifyInfo: { id: '7' } })).toBe(true);
  expect(sendMessages).not.toHaveBeenCalled();
});

test('an edit on its way is not sent again by who comes back, and leaves only newer words behind', async () => {
  let answer = (_isSaved: boolean): void => {};
  const answered = () =>
    new Promise<boolean>((resolve) => {
      answer = resolve;
    });
  const sent = { txt: 'a', msgs: [text('a')], at: [], quote: null };
  const modifyInfo = { id: '7', sent };
  sendModifyMessage.mockReset().mockImplementationOnce(answered).mockResolvedValue(true);
  const first = submitted({ modifyInfo });
  await vi.waitFor(() => expect(sendModifyMessage).toHaveBeenCalled());
  expect(await submitted({ modifyInfo })).toBe(false);
  expect(sendModifyMessage).toHaveBeenCalledOnce();

  // When the answer comes, the editor is still reading the same text from the draft.
  const state = observable({ draftReading: true });
  const takeAway = vi.fn();
  Object.assign(window, { _msgInputCom: { sessionId: '5', state, takeAway } });
  answer(true);
  await Promise.resolve();
  expect(takeAway).not.toHaveBeenCalled();
  runInAction(() => Object.assign(state, { draftReading: false }));
  await first;
  expect(takeAway).toHaveBeenCalledOnce();

  sendModifyMessage.mockImplementationOnce(answered);
  const second = submitted({ modifyInfo });
  await vi.waitFor(() => expect(sendModifyMessage).toHaveBeenCalledTimes(2));
  window._msgInputCom = null;
  readDraft.mockResolvedValue({ txt: 'ab', msgs: [text('ab')], at: [], modifyInfo });
  answer(true);
  await second;
  const left = { txt: 'b', msgs: [text('b')], modifyInfo: null };
  expect(updateDrafts).toHaveBeenCalledExactlyOnceWith('5', expect.objectContaining(left));
});

test('when an edit is refused after another was begun, its words come back behind that one', async () => {
  updateDrafts.mockClear();
  sendModifyMessage.mockReset().mockImplementationOnce(async () => {
    window._msgInputCom = null;
    return false;
  });
  const other = { txt: 'b', msgs: [text('b')], at: [], modifyInfo: { id: '8' } };
  readDraft.mockResolvedValue(other);
  await submitted({ modifyInfo: { id: '7' } });
  const aside = expect.objectContaining({ txt: 'a', msgs: [text('a')] });
  const kept = { msgs: other.msgs, modifyInfo: expect.objectContaining({ id: '8' }), aside };
  expect(updateDrafts).toHaveBeenCalledExactlyOnceWith('5', expect.objectContaining(kept));
});
