// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { record } from '../../../shared/values/read';
import type { SendRequest } from '../../send';
import { startStore } from '../../store/store.fake';
import type { RichItem, RichValue } from '../editor';
import { messageOf } from './message';

const sendMessages = vi.fn(async (_request: SendRequest) => null);
// Vitest lifts this above the imports, but the factory reads sendMessages only when the module is
// loaded. The module under test is therefore imported late, inside submitted().
vi.mock(import('../../send'), () => ({ sendMessages }));

const { message } = (await startStore()).action;
const sendModifyMessage = vi.spyOn(message, 'sendModifyMessage');

// The last test counts calls of sendMessages from zero, so those of earlier tests must be gone.
afterEach(() => {
  window._msgInputCom = null;
  sendMessages.mockReset();
});

const text = (val: string): RichItem => ({ key: 'txt', val });
const picture = (mid: string): RichItem => ({ key: 'img', mid });
/**
 * Makes single values and lists comparable: texts and break items show their val, pictures their
 * mid in angle brackets.
 */
const shown = (value: unknown): string =>
  (Array.isArray(value) ? value : [value])
    .map(record)
    .map(({ val, mid }) => val ?? `<${mid}>`)
    .join('');

// Only the lone text comes out escaped; 'a & b' in the mixed row keeps its ampersand. There the
// texts before and after the picture gain one break each, unless they have it already.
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
  const empty = vi.fn();
  // The value doubles as the state: it has no draftReading, so submit goes on.
  Object.assign(window, { _msgInputCom: { sessionId: '5', richValue, state: richValue, empty } });
  const { submit } = await import('./submit');
  submit('5');
  return empty.mock.calls.length > 0;
}

test('what a rule refuses stays in the editor', async () => {
  // An async function runs at once up to its first await, so the refusal arrives before send()
  // returns its answer.
  sendMessages.mockImplementation(async ({ onRefused }) => {
    onRefused?.();
    return null;
  });
  expect(await submitted()).toBe(false);
  sendMessages.mockImplementation(async () => null);
  expect(await submitted()).toBe(true);
});

test('an edit leaves the editor as soon as a message does, and is a new one if its message was recalled', async () => {
  // This edit never finishes saving, which shows that the editor is emptied without waiting for
  // the answer.
  sendModifyMessage.mockReturnValue(new Promise(() => {}));
  expect(await submitted({ modifyInfo: { id: '7' } })).toBe(true);
  expect(sendMessages).not.toHaveBeenCalled();

  // From here on the store knows message 7 as recalled, so the same edit goes out through
  // sendMessages. The single call of sendModifyMessage is still the one from above.
  const msg = { r: { type: '11' }, dt: [{ tips: { content: { event: 'recallMsg' } } }] };
  message.messageUpdate('7', { type: '11', msg });
  expect(await submitted({ modifyInfo: { id: '7' } })).toBe(true);
  expect(sendMessages).toHaveBeenCalledOnce();
  expect(sendModifyMessage).toHaveBeenCalledOnce();
});
