// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { MessageBody } from '../../../shared/types';
import { emptyDisk, startStore } from '../store.fake';

beforeEach(emptyDisk);
afterEach(clearPage);

/** What somebody says; the user is "1". */
const said = (words: string, uid = '5'): MessageBody => ({
  r: { type: '1' },
  u: { uid },
  dt: [{ txt: { v: words } }],
});
/**
 * Pictures are told apart here by `mid`: in the table below the two with 7 share a run, and the
 * one with 8 starts its own.
 */
const picture = (mid: string): MessageBody => ({
  r: { type: '4' },
  u: { uid: '5' },
  dt: [{ img: { mid } }],
});

async function start(mainInfo: object = {}) {
  const { action, state } = await startStore({
    mainInfo: { msgAutoFold: true, msgFoldTxt: true, ...mainInfo },
  });
  // The folding reads the window of the current conversation, so this one has to be there and open
  // before the first message is told.
  action.session.update({ key: '9', value: { id: '9', type: '1' } });
  await action.session.setCurrent('9');
  let count = 0;
  const tell = (...bodies: MessageBody[]) => {
    for (const msg of bodies) {
      count += 1;
      const id = String(count);
      // The record comes before the entry: the new entry changes the signature that the folding
      // watches, and a message without a record has no words to compare.
      action.message.messageUpdate(id, { type: '1', fromId: msg.u?.uid, msg });
      action.message.messageListUpdate('9', { id, time: count, order: count });
    }
  };
  /** The place of each message in its run, and how many follow the first. */
  const shown = () =>
    Array.from({ length: count }, (_, at) => {
      // Without a place both numbers would read "undefined", so a missing index cannot pass for a
      // message that stands alone, which is 0/0.
      const { fid, len, folded } = action.message.getFoldDataByMsgId(String(at + 1));
      return `${fid}/${len}${folded ? '' : ' open'}`;
    }).join(', ');
  return { ...action.message, state, tell, shown };
}

test.each<[string, MessageBody[], string, object?]>([
  [
    'answers that all agree',
    [said('收到'), said('好的，'), said('[OK]'), said('+12')],
    '0/3, 1/3, 2/3, 3/3',
  ],
  [
    'the user’s own word between them',
    [said('1'), said('1。'), said('1', '1'), said('1')],
    '0/1, 1/1, 0/0, 0/0',
  ],
  ['other answers', [said('1'), said('2'), said('yes'), said('no')], '0/0, 0/0, 0/0, 0/0'],
  ['welcomes', [said('热烈欢迎！'), said('[鼓掌][鼓掌]')], '0/1, 1/1'],
  ['pictures, where only texts fold', [picture('7'), picture('7')], '0/0, 0/0'],
  [
    'the same picture',
    [picture('7'), picture('7'), picture('8')],
    '0/1, 1/1, 0/0',
    { msgFoldTxt: false },
  ],
])('runs of similar messages: %s', async (_, bodies, runs, preferences) => {
  const { tell, shown } = await start(preferences);
  tell(...bodies);
  expect(shown()).toBe(runs);
});

test('a run that the user has opened stays open until it grows', async () => {
  const { tell, shown, foldedMessageByGid, getFoldDataByMsgId } = await start();
  tell(said('收到'), said('收到'));
  foldedMessageByGid(getFoldDataByMsgId('1').gid ?? '');
  tell(said('下一件事'));
  // The opened run still ends with message 2, whose old place leads to that run, so the rebuilt
  // index takes over its open state.
  expect(shown()).toBe('0/1 open, 1/1 open, 0/0');
  tell(said('好'), said('好'));
  foldedMessageByGid(getFoldDataByMsgId('4').gid ?? '');
  tell(said('好'));
  // Message 6 had no place in the index before, so the run that now ends with it falls back to
  // folded, though it was open with 4 and 5.
  expect(shown()).toBe('0/1 open, 1/1 open, 0/0, 0/2, 1/2, 2/2');
});

test('a hostile text is compared in no time', async () => {
  const { tell, shown } = await start();
  const begun = performance.now();
  // Fifteen answers and then an "x" match almost to the end and fail there, which is where a
  // pattern that backtracks can take very long.
  tell(said('好'.repeat(100_000)), said(`${'收到,'.repeat(15)}x`), said('好'));
  expect(shown()).toBe('0/0, 0/0, 0/0');
  expect(performance.now() - begun).toBeLessThan(1000);
});

test('ticked messages are kept as they were, and choosing goes on when none is left', async () => {
  const { tell, state, messageUpdate, ...choosing } = await start();
  tell(said('a'), said('b'));
  choosing.openMultiSelect('9', '1');
  choosing.addMultiSelect('9', '2');
  messageUpdate('1', { msg: said('changed') });
  expect(state.message.multiMsgIds.get('9')?.['1']?.msg).toEqual(said('a'));
  for (const id of ['1', '2']) choosing.delMultiSelect('9', id);
  expect(state.message.multiMsgIds.get('9')).toEqual({});
  choosing.closeMultiSelect('9');
  expect(state.message.multiMsgIds.has('9')).toBe(false);
});
