/*
 * Checks what becomes of an editor's text around the saving of an edit: what is left once it is
 * saved, what counts as the next message meanwhile, and where the words go if it is refused. The
 * cases compare a held value with one common `sent` value, and most of them differ from it in a
 * single respect.
 */
import { expect, test } from 'vitest';
import type { RichItem, RichValue } from './api';
import { without, withRefused } from './aside';
import { confirmed, leftOver } from './left-over';
import { whileSaving, writtenSince } from './saving';

const picture: RichItem = { key: 'img', mid: '1' };
/**
 * Strings become text items, and every value edits message 7 unless `more` says otherwise. `txt`
 * stays empty, so it doesn't mirror `msgs`.
 */
const value = (items: (string | RichItem)[], more: Partial<RichValue> = {}): RichValue => ({
  txt: '',
  at: [],
  quote: null,
  modifyInfo: { id: '7' },
  msgs: items.map((item) => (typeof item === 'string' ? { key: 'txt', val: item } : item)),
  ...more,
});
const sent = value(['See ', picture, ' @Li\u2004'], { at: [{ uid: '5', name: 'Li' }] });
const quote = { serverId: '9' };
const other = { key: 'img', mid: '2' } as const;

// The last column names only the fields that matter; undefined means that nothing is left. In the
// second case the first mention was sent, so `at` is cut behind it and only Wu remains, and the
// line break in front of the new words is dropped.
test.each<[string, RichValue, object | undefined]>([
  ['nothing', sent, undefined],
  [
    'words, and whom they mention',
    value(['See ', picture, ' @Li\u2004\nand @Wu\u2004'], {
      at: [
        { uid: '5', name: 'Li' },
        { uid: '6', name: 'Wu' },
      ],
    }),
    { txt: 'and @Wu\u2004', at: [{ uid: '6', name: 'Wu' }] },
  ],
  [
    'a picture',
    value(['See ', picture, ' @Li\u2004 ', other]),
    { msgs: [{ key: 'txt', val: ' ' }, other], txt: ' [图片]' },
  ],
  ['a quote', { ...sent, quote }, { msgs: [], quote }],
  [
    'all of it, when somebody has changed what was sent',
    value(['Look: ', picture]),
    { msgs: value(['Look: ', picture]).msgs },
  ],
])('of an edit that was saved, %s stays', (_what, held, left) => {
  const rest = leftOver(held, sent);
  expect(rest).toEqual(left && expect.objectContaining(left));
});

test('another edit that was begun meanwhile goes on, also of the same message', () => {
  const aside = value(['Later']);
  for (const [id, text] of [
    ['8', 'See '],
    ['7', 'Look'],
  ]) {
    // The first pair has the sent beginning but edits another message; the second edits the same
    // message with other words.
    const held = value([text ?? ''], { modifyInfo: { id: id ?? '' }, aside });
    expect(without(held, sent)).toBe(held);
  }
  // Once the edit itself is done, what was laid aside takes its place and is no edit any more.
  expect(without({ ...sent, aside }, sent)).toMatchObject({ msgs: aside.msgs, modifyInfo: null });
});

test('what is added to a confirmed edit is the next message, but corrects one that has failed', async () => {
  const modifyInfo = confirmed(sent);
  const held = (more: string) => value(['See ', picture, ` @Li\u2004${more}`], { modifyInfo });
  const next = (more: string) => writtenSince(held(more))?.txt;
  await whileSaving('5', sent, async () => {
    // While the edit is being saved, even words added to its last line are a message of their own;
    // a bare line break is none.
    expect([next(', too'), next('\nNews'), next('\n')]).toEqual([', too', 'News', undefined]);
  });
  // With the saving over, only what begins on a new line is the next message. The rest belongs to
  // the edit again.
  expect([next(', too'), next('\nNews'), next('\n')]).toEqual([undefined, 'News', undefined]);
});

test('the words of a refused edit come back where there is room, or wait behind what was begun since', () => {
  const modifyInfo = confirmed(sent);
  const untouched = [
    { ...sent, modifyInfo },
    value(['See ', picture, ' @Li\u2004\nNews'], { modifyInfo }),
    value(['Look'], { modifyInfo }),
    { ...sent, modifyInfo: null },
  ];
  // `toBe` demands the same object: nothing is restored where the confirmed edit is still held,
  // even with changed words, or where the same words stand without an edit.
  for (const held of untouched) expect(withRefused(held, sent)).toBe(held);

  const free = value([], { modifyInfo: null });
  const back = withRefused(free, sent);
  expect(back.modifyInfo).toEqual(modifyInfo);
  // The words came back complete and unchanged, so nothing counts as added.
  expect(leftOver(back, sent)).toBeUndefined();

  const aside = value(['Later']);
  for (const held of [
    value(['Look'], { modifyInfo: null, aside }),
    value(['Look'], { modifyInfo: { id: '7' }, aside }),
    value([], { modifyInfo: { id: '8' }, aside }),
    { ...sent, modifyInfo: { id: '8' }, aside },
  ]) {
    // The refused words go in front of what already lay aside, parted from it by a line break: 3 +
    // 1 + 1 items.
    const msgs = [...sent.msgs, { key: 'txt', val: '\n' }, ...aside.msgs];
    expect(withRefused(held, sent)).toEqual({ ...held, aside: expect.objectContaining({ msgs }) });
  }
});
