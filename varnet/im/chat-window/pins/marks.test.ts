// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { record } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../../store/store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * `pin.action` decides whether a message counts as marked: '1' does, '0' doesn't.
 */
const body = (words: string, action = '1') => ({
  r: { type: '1', pin: { action, op_uid: '1' } },
  u: { uid: '1' },
  dt: [{ txt: { v: words } }],
});

// Message 7 is corrected while the page is being fetched, 8 after it came, and 9 loses its mark.
// So 7 and 8 remain, with their new words.
test('a mark is taken off the message as it is now, wherever it was corrected', async () => {
  const message_infos = ['7', '8', '9'].map((message_id) => ({
    message_id,
    operator_id: '1',
    message_info: JSON.stringify(body('before')),
  }));
  const modify = vi.fn(async () => answered());
  const getPins = async () => {
    // Told before the answer returns, so the page still says 'before' and `told` has to win over
    // it.
    action.message.noteChange('7', body('corrected'));
    return answered({ datas: { message_infos } });
  };
  const { action } = await startStore({
    io: { msg: { GoGetPinMsgs: getPins, GoEmojiReplyMsg: modify } } as object,
  });
  action.session.update({ key: '5', value: { id: '5', type: '1' } });
  const { Marks } = await import('./marks');
  const marks = new Marks({ id: '5', type: '1' });
  const stop = marks.start();
  await expect.poll(() => marks.marks.length).toBe(3);
  action.message.noteChange('8', body('corrected too'));
  action.message.noteChange('9', body('before', '0'));
  expect(marks.marks.map(({ msg }) => record(msg?.dt?.[0]?.txt).v)).toEqual([
    'corrected',
    'corrected too',
  ]);
  // `remove` puts a new array in place of the old one, so this loop still visits both marks.
  for (const mark of marks.marks) await marks.remove(mark);
  const sent = JSON.stringify(modify.mock.calls);
  expect(sent).toContain('corrected too');
  expect(sent).not.toContain('before');
  stop();
});
