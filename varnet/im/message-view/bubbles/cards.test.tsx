// @vitest-environment jsdom
import { act, cleanup, fireEvent, render, screen } from '@testing-library/react';
import { observable, runInAction } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage, type FakePage } from '../../../shared/page/page.fake';
import type { MessageRecord } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';
import { answered, startStore } from '../../store/store.fake';

// isNewEachTime goes back to true because one test switches it off, and the others rely on
// addresses that differ.
afterEach(() => {
  cleanup();
  clearPage();
  vi.useRealTimers();
  isNewEachTime = true;
});

/** Whether the server names another address each time. */
let isNewEachTime = true;

/**
 * The call under way is already counted, so the first address ends in "?1" and the second in "?2".
 * The address is also filed under fid and preview, inside an action because the map is observable.
 */
const getFile = vi.fn(async ({ fid, preview }: Rec) => {
  const url = `https://files/${fid}${isNewEachTime ? `?${getFile.mock.calls.length}` : ''}`;
  const addresses = globalThis.__zxMainStore__?.state.file.fileInfo;
  runInAction(() => addresses?.set(`${fid}_${preview}`, url));
  return { err_code: '0', url };
});

/** A group in which people may react. The user is "1". */
async function start(fake: FakePage = {}) {
  // The mock outlives a single test, and its count is part of the address. Without this the
  // expected "?2" would depend on which tests ran before.
  getFile.mockClear();
  const file = { getFile, getFileUrlByFid: (fid: string) => `https://files/${fid}` };
  const company = { switch_conf: { emoji_reaction: 1 } };
  // fake comes last and replaces whole entries: a test that passes an empty company thereby drops
  // the switch for reactions.
  const page = await startStore({ action: { file }, company, ...fake });
  const state = globalThis.__zxMainStore__?.state;
  // Observable, unlike a plain Map, so that a bubble can redraw when getFile files an address.
  Object.assign(state ?? {}, { file: { fileInfo: observable.map() } });
  Object.assign(state?.userInfo ?? {}, { workInfo: new Map() });
  const { MessageItem } = await import('../message-item');
  const draw = (type: string, item: object, more: Partial<MessageRecord> = {}) => {
    const msg = { r: { type }, u: { uid: '5' }, dt: [{ ...item }], ...more.msg };
    // groupId equals the id of the session below, which makes this a message of that group.
    const data = { type, fromId: '5', serverId: '70', msgOrder: '3', groupId: '9', ...more, msg };
    return render(<MessageItem data={data} sessionData={{ id: '9', type: '2' }} />).container;
  };
  return { ...page, draw };
}

test('the author of a strong notice sees how many have yet to accept it', async () => {
  const { draw } = await start();
  // Three receivers less the one who has accepted leave the 2 that is expected. The name "<b>"
  // must come out as text, not as markup.
  const receivers = { uids: ['5', '6', '7'], names: ['Li', 'Wu', '<b>'] };
  const call = { txt: { v: 'Save your work' }, receivers, accept: 1, callId: '3' };
  const shown = draw('15', { call }, { fromId: '1', msg: { u: { uid: '1' } } });
  expect(shown.textContent).toContain('2人');
  expect(shown.textContent).toContain('发送给 Li、Wu、<b>Save your work');
});

test('a record tells its first four lines as text, notices without their label', async () => {
  const { draw } = await start();
  // Only the first message is of type "15", so only its line loses the label; the second has the
  // same words in a message of type "1" and keeps them. Title and four lines make five elements,
  // which leaves out "e" and "f".
  const msgs = ['15', '1', '1', '1', '1', '1'].map((type) => ({ r: { type } }));
  const sum = ['[强通知] a', '[强通知] b', '&lt;i&gt;', 'd', 'e', 'f'];
  const shown = draw('17', { combine: { text: 'Chat', msgs, sum } });
  expect([...shown.querySelectorAll('.card-button > *')].map((line) => line.textContent)).toEqual([
    'Chat',
    'a',
    '[强通知] b',
    '<i>',
    'd',
  ]);
});

// 400 by 300 is halved to a width of 200, and 10 by 10 grows to 30 by 30. Sizes that make no sense
// set no style at all, rather than a broken one.
test.each([
  [400, 300, 'width: 200px; aspect-ratio: 200 / 150;'],
  [10, 10, 'width: 30px; aspect-ratio: 30 / 30;'],
  [1e300, -1, ''],
])('a film of %d by %d has its room at once', async (w, h, style) => {
  const { draw } = await start();
  const shown = draw('6', { video: { mid: '7', w, h } });
  expect(shown.querySelector<HTMLElement>('.msg-video-box')?.style.cssText).toBe(style);
});

test('a film’s picture that has gone is looked for anew, once', async () => {
  const { draw } = await start();
  const shown = draw('6', { video: { mid: '7', w: 90, h: 90 } });
  const fail = () => act(async () => void fireEvent.error(shown.querySelector('img') ?? shown));
  // Lets the first request settle, so that there is a picture that can fail.
  await act(async () => {});
  await fail();
  // "?2" shows that the address came from a second request. The next failure ends in the message
  // of loss, and the count stays at two, so a dead film isn't asked for endlessly.
  expect(shown.querySelector('img')?.src).toBe('https://files/7?2');
  await fail();
  expect(shown.textContent).toContain('视频异常，可能已清理');
  expect(getFile).toHaveBeenCalledTimes(2);
});

test('a film’s picture that broke off loads anew, though its address is the same', async () => {
  isNewEachTime = false;
  const { draw } = await start();
  const shown = draw('6', { video: { mid: '7', w: 90, h: 90 } });
  await act(async () => {});
  // Kept for comparison: with an unchanged src the same element would not load again, so a new one
  // has to take its place.
  const broken = shown.querySelector('img');
  await act(async () => void fireEvent.error(broken ?? shown));
  expect(shown.querySelector('img')?.src).toBe('https://files/7');
  expect(shown.querySelector('img')).not.toBe(broken);
});

test('a card asks no stranger for its pictures', async () => {
  const { draw } = await start();
  // Both addresses lead to a foreign server, so the card draws no picture at all. With img_fid it
  // does, from the address that getFileUrlByFid builds for "8".
  const card = { n: 'App', icon: 'https://stranger/i', imgUrl: 'https://stranger/p', style: 0 };
  expect(draw('18', { miniapp: card }).querySelector('.card-button img')).toBeNull();
  const own = { ...card, img_fid: '8', showImg: 0 };
  expect(draw('18', { miniapp: own }).querySelector('img')?.src).toBe('https://files/8');
});

/**
 * The user, "1", stands behind the first reaction only. The null among the users of the second
 * must not stop the bar from being drawn.
 */
const REACTIONS = [
  { emoji: '[强]', users: [{ uid: '1', name: 'I' }] },
  { emoji: '[OK]', users: [{ uid: '6', name: 'Wu' }, null as never] },
];

test('a click adds the user’s reaction or takes it back, and changes nothing by itself', async () => {
  const modify = vi.fn(async (_request: Rec) => answered());
  const { draw } = await start({ io: { msg: { GoEmojiReplyMsg: modify } } as object });
  const shown = draw('1', { txt: { v: 'x' } }, { msg: { reactions: REACTIONS } });
  for (const name of ['强', 'OK']) fireEvent.click(screen.getByTitle(name));
  const sent = () =>
    modify.mock.calls.map(([request]) => {
      const { emojiAction } = JSON.parse(String(request.modify_msg_content));
      return `${request.modify_msg_id} ${emojiAction.emoji} ${emojiAction.action}`;
    });
  // Polled because the requests leave some time after the clicks. 0 takes the user's own reaction
  // back, 1 adds him to the other.
  await expect.poll(sent).toEqual(['70 [强] 0', '70 [OK] 1']);
  // Still one reaction marked as the user's, although both were clicked: the clicks send requests
  // and leave the message as it was.
  expect(shown.querySelectorAll('.inc-me')).toHaveLength(1);
});

// The message carries reactions in all rows. The box must hold the bare "x", which rules out the
// bar, and the button for adding one is missing too.
test.each<[string, FakePage, Partial<MessageRecord>]>([
  ['where the organisation doesn’t want them', { company: {} }, {}],
  ['on a message that is being sent', {}, { sendLoading: true }],
  ['on one that was not sent', {}, { sendError: true }],
])('there are no reactions %s', async (_, fake, more) => {
  const { draw } = await start(fake);
  const shown = draw('1', { txt: { v: 'x' } }, { ...more, msg: { reactions: REACTIONS } });
  expect(shown.querySelector('.msg-info')?.textContent).toBe('x');
  expect(shown.querySelector('.emoji-reply-btn')).toBeNull();
});
