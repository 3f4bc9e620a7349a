// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import { local } from '../../../shared/page/storage';
import type { Rec } from '../../../shared/values/read';
import { answered, emptyDisk, startStore } from '../store.fake';
import { readSticker } from './read';

beforeEach(emptyDisk);
afterEach(clearPage);

/**
 * Starts a store that has just the given `user` requests, and lays the emoji actions and their
 * state side by side, so that tests can take both apart in one step.
 */
const start = async (user: Record<string, (request?: Rec) => Promise<Rec>> = {}) => {
  const { action, state } = await startStore({ io: { user } });
  return { ...action.emo, state: state.emo };
};

/**
 * The `mid` follows from the md5: 'a' gives 'a/1'. `more` comes last and can replace any of the
 * values.
 */
const sticker = (md5: string, more: Rec = {}): Rec => ({
  mid: `${md5}/1`,
  md5,
  size: '5',
  ext: 'png',
  width: '20',
  height: '10',
  ...more,
});
/**
 * The user's own set stands second, behind an empty one, so it has to be found by its type and not
 * by its place.
 */
const sets = (...emojis: Rec[]) =>
  answered({
    datas: {
      stickers: [
        { type: '1', emojis: [] },
        { type: 'custom', emojis },
      ],
    },
  });

test('every name has its picture, until the server has a newer one', async () => {
  const { state, setEmoInfos, getReplyEmojis } = await start();
  const path = (name: string) => state.emoInfo[name]?.url?.split('/Emoticon/')[1];
  expect(Object.keys(state.emoInfo)).toHaveLength(187);
  // Two names of one picture share a number: 保佑 and 合十 are the 59th entry of their set, hence 101
  // + 58 = 159. The entries behind them count on from there, not from the number of names.
  expect(['微笑', '微笑1', '保佑', '合十', '加油1', '-1'].map(path)).toEqual(
    ['b/101', 'a/101', 'b/159', 'b/159', 'b/198', 'b/201'].map((name) => `${name}.png`),
  );
  // A plain object would answer with its inherited function here.
  expect(state.emoInfo.constructor).toBeUndefined();
  // Counts places in the list and not different names, since the first six stand in it twice.
  expect(getReplyEmojis()).toHaveLength(107);
  expect(getReplyEmojis().every(({ url }) => url)).toBe(true);
  setEmoInfos([{ tips: '微笑', url: 'new' }]);
  expect(state.emoInfo.微笑?.url).toBe('new');
});

test('the tab of the replies names them; who asks at the same time shares one request', async () => {
  // One `tab_type` is a number and the other a text. Both must be read as numbers for the reply
  // tab to be found.
  const GoGetEmojiTabList = vi.fn(async () =>
    answered({
      datas: {
        tab_list: [
          { _id: '1', tab_type: 1 },
          { _id: '9', tab_type: '3' },
        ],
      },
    }),
  );
  const GoGetEmojiDetailList = vi.fn(async (_request?: Rec) =>
    answered({ datas: { detail_list: [{ tips: 'new', url: 'u' }, { tips: '强' }] } }),
  );
  const { state, getEmoTabs, getReplyEmojis } = await start({
    GoGetEmojiTabList,
    GoGetEmojiDetailList,
  });
  await Promise.all([getEmoTabs(), getEmoTabs()]);
  expect(GoGetEmojiTabList).toHaveBeenCalledTimes(1);
  // Polled, because `getEmoTabs` doesn't wait for the request that brings the reply names.
  await expect.poll(() => state.replyTips).toEqual(['new', '强']);
  expect(GoGetEmojiDetailList).toHaveBeenCalledExactlyOnceWith({ tab_id: '9' });
  expect(getReplyEmojis()[0]).toEqual({ tips: 'new', url: 'u' });
});

test('a favourite that is added again moves to the front; its md5 is enough to delete it', async () => {
  const { getStickerList, readFavEmojis, addFavoriteEmoji, delFavEmojiLocal, hasImgEmoji } =
    await start({
      GoGetStickerList: async () => sets(sticker('a'), sticker('b')),
      GoAddSticker: async (added) => answered({ datas: added }),
    });
  const names = () => readFavEmojis()?.map(({ md5, width }) => md5 + width);
  await getStickerList();
  expect(hasImgEmoji('b/1')).toBe(true);
  // The height is missing, so it is refused before anything is sent, and the list stays as it was.
  expect(await addFavoriteEmoji({ mid: 'b/1', md5: 'b', size: '5', ext: 'png', width: '7' })).toBe(
    false,
  );
  const wanted = { mid: 'b/1', md5: 'b', size: '5', ext: 'png', width: '7', height: '7' };
  expect(await addFavoriteEmoji(wanted)).toBe(true);
  expect(names()).toEqual(['b7', 'a20']);
  delFavEmojiLocal({ md5: 'a' });
  expect(names()).toEqual(['b7']);
});

test('a favourite that another device adds while they are loaded is among them', async () => {
  const stored = [sticker('a')];
  const { getStickerList, readFavEmojis, addFavEmojiLocal } = await start({
    GoGetStickerList: async () => {
      // Built before 'b' is stored, so this first answer knows 'a' alone. As no set is loaded yet,
      // adding 'b' locally changes nothing either: it can only come from a second answer, which
      // then holds both.
      const answer = sets(...stored);
      if (stored.length === 1) {
        stored.push(sticker('b'));
        addFavEmojiLocal(readSticker(sticker('b')));
      }
      return answer;
    },
  });
  await getStickerList();
  expect(readFavEmojis()?.map(({ md5 }) => md5)).toEqual(['a', 'b']);
});

// The wanted sticker is 'b' with width 40. It counts as done only if it stands first and has that
// width: the second row fails by its place, the third by its width, which is still 20.
test.each<[string, Rec[], boolean]>([
  ['done', [sticker('b', { width: '40' }), sticker('a')], true],
  ['not done', [sticker('a'), sticker('b')], false],
  ['not done where it was the first before', [sticker('b'), sticker('a')], false],
])('when the answer to a new size was lost, the set tells: it is %s', async (_, stored, isDone) => {
  const { updateFavEmoji } = await start({
    GoAddSticker: async () => answered({}, '-3'),
    GoGetStickerList: async () => sets(...stored),
  });
  expect(await updateFavEmoji(readSticker(sticker('b', { width: '40' })))).toBe(isDone);
});

test('old favourites that the server did not take are kept for the next start', async () => {
  // One of each kind: 'a' will be taken, 'b' will be refused though complete, and 'c' lacks its
  // width and can't be sent at all.
  local.set('favImgs', [sticker('a'), sticker('b'), sticker('c', { width: '' })]);
  const { localFavEmo2Srv } = await start({
    GoAddSticker: async (added) => answered({ datas: added }, added?.md5 === 'a' ? '0' : '-3'),
    // With no set in the answer, looking there can't turn the refusal of 'b' into a success.
    GoGetStickerList: async () => answered({ datas: { stickers: [] } }),
  });
  await localFavEmo2Srv();
  // Only 'b' is worth another try. It is kept just as it was stored.
  expect(local.get('favImgs')).toEqual([sticker('b')]);
});
