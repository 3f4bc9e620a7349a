/*
 * Adds, changes and removes the stickers in the user's own set, on the server first and then in
 * the emoji state. Each request goes through `save` together with a lookup, which can tell from
 * the set on the server whether the change is done. After a success the local list is changed
 * through `change`, which also reports the news to whoever is loading the sets. The purely local
 * actions are there for changes that need no request.
 */
import { isMatch, pick } from 'lodash-es';
import { action } from 'mobx';
import { isResSuccess, reasonOf } from '../../../shared/answers/answer';
import { changes, type Lookup } from '../../../shared/answers/changes';
import type { FreshAnswers } from '../../../shared/answers/fresh-answers';
import { getText } from '../../../shared/lang';
import { local } from '../../../shared/page/storage';
import type { Rec } from '../../../shared/values/read';
import { list, record } from '../../../shared/values/read';
import { requestTip } from '../../../shared/widgets/request-tip';
import { io } from '../io';
import { readSticker, readStickerSets } from './read';
import type { EmoState, Sticker } from './state';

/** The set that the user has put together. */
export const CUSTOM = 'custom';
/** What the server must know of a sticker. */
const NEEDED = ['mid', 'md5', 'size', 'ext', 'width', 'height'] as const;

/** Favourites of an earlier version, which kept them on the device. */
const OLD_FAVOURITES = 'favImgs';

/**
 * Functions and not texts, so that each text is looked up when it is shown and not when the module
 * loads.
 */
const TEXTS = {
  add: {
    done: () => getText('sticker.added', '添加表情成功'),
    failed: () => getText('sticker.addFailed', '添加表情失败：'),
    incomplete: () => getText('sticker.addIncomplete', '添加表情失败，缺少必要的字段信息。'),
  },
  set: {
    done: () => getText('sticker.set', '设置表情成功'),
    failed: () => getText('sticker.setFailed', '设置表情失败：'),
    incomplete: () => getText('sticker.setIncomplete', '设置表情失败，缺少必要的字段信息。'),
  },
  remove: {
    done: () => getText('sticker.removed', '表情删除成功'),
    failed: () => getText('sticker.removeFailed', '删除表情失败：'),
    incomplete: () => getText('sticker.removeIncomplete', '删除表情失败，缺少必要的字段信息。'),
  },
};

/**
 * The other fields may be missing here. `addFavoriteEmoji` checks for them before it sends
 * anything.
 */
type Wanted = Pick<Sticker, 'mid' | 'md5'> & Partial<Sticker>;

/**
 * Without a `mid` the md5 alone decides; with one, both must agree. So `{ md5: 'a' }` finds 'a/1',
 * but `{ mid: 'a/2', md5: 'a' }` doesn't.
 */
const isSame =
  ({ mid, md5 }: Partial<Sticker>) =>
  (other: Sticker): boolean =>
    other.md5 === md5 && (!mid || other.mid === mid);

/** Without the first that is this one. */
function without(stickers: readonly Sticker[], sticker: Partial<Sticker>): Sticker[] {
  const at = stickers.findIndex(isSame(sticker));
  // Gives a copy even if nothing is found, so the caller's list is never changed in place.
  return at < 0 ? [...stickers] : stickers.toSpliced(at, 1);
}

const failure = (told: string, answer: unknown): string =>
  told + (reasonOf(answer) || getText('sticker.unknown', '未知异常'));

/** Finds out by the user's set whether a change is done whose answer got lost. */
const inSet = (isDone: (stickers: readonly Sticker[]) => boolean | Rec): Lookup => ({
  ask: () => io().user.GoGetStickerList({ custom: '1' }),
  isDone(answer) {
    const sets = readStickerSets(record(answer.datas).stickers);
    // A user without an own set counts as having an empty one: nothing can have been added, and a
    // removal is done.
    const own = sets.find(({ type }) => type === CUSTOM)?.emojis ?? [];
    return isDone(own);
  },
});

/** The stickers that the user has put together. The newest stands first. */
export function favouriteStickers(state: EmoState, { onNews }: Pick<FreshAnswers, 'onNews'>) {
  const save = changes();

  function change(
    md5: string | undefined,
    changed: (stickers: readonly Sticker[]) => Sticker[],
  ): void {
    const own = state.gifStickers.find(({ type }) => type === CUSTOM);
    // Comes before the return, since a load that is under way must hear of the change even when
    // there is no set yet to change. The md5 is only named if the change is also made here.
    onNews(own ? md5 : []);
    if (!own) return;
    state.gifStickers = state.gifStickers.map((set) =>
      set === own ? { ...set, emojis: changed(set.emojis) } : set,
    );
  }

  // The old entry goes out before the new one is put in front, so there are no doubles: adding 'b'
  // to a, b gives b, a.
  const addFavEmojiLocal = action('添加收藏表情图到内存', (sticker: Sticker): void =>
    change(sticker.md5, (stickers) => [sticker, ...without(stickers, sticker)]),
  );
  const delFavEmojiLocal = action('删除收藏表情图到内存', (sticker: Partial<Sticker>): void =>
    change(sticker.md5, (stickers) => without(stickers, sticker)),
  );

  /** Also moves one to the front, with new values. Answers whether the server has it. */
  async function addFavoriteEmoji(
    sticker: Wanted,
    isSet = false,
    silent = false,
  ): Promise<boolean> {
    const texts = isSet ? TEXTS.set : TEXTS.add;
    // An empty text counts as missing too, so a sticker with the width '' is refused without a
    // request.
    if (NEEDED.some((name) => !sticker[name])) {
      requestTip.show({ errMsg: texts.incomplete() });
      return false;
    }
    const answer: Rec = await save(
      sticker.md5,
      () => io().user.GoAddSticker(pick(sticker, NEEDED)),
      inSet((stickers) => {
        const datas = stickers.find(isSame(sticker));
        // One that is set was there before: further behind, or in another size.
        const { width, height } = sticker;
        // For a sticker with a new width of 40, finding it first but still 20 wide means that the
        // change hasn't happened. For a plain addition it is enough to find it anywhere.
        const isFirst = datas === stickers[0] && isMatch({ ...datas }, { width, height });
        // The sticker is wrapped as `datas`, because it is read from there below, just as from the
        // answer to the request itself.
        return datas !== undefined && (isFirst || !isSet) && { datas };
      }),
    );
    const isDone = isResSuccess(answer);
    // The name isn't among the fields that are sent, so it is taken from the caller's sticker.
    if (isDone) addFavEmojiLocal({ ...readSticker(answer.datas), name: sticker.name ?? '' });
    if (silent) return isDone;
    if (isDone) requestTip.show({ errMsg: texts.done(), errStatus: 'success' });
    else requestTip.show({ errMsg: failure(texts.failed(), answer) });
    return isDone;
  }

  return {
    addFavEmojiLocal,
    delFavEmojiLocal,
    addFavoriteEmoji,
    // Undefined means that there is no own set, for instance before loading; an empty list means
    // that the set has nothing in it.
    readFavEmojis: (): readonly Sticker[] | undefined =>
      state.gifStickers.find(({ type }) => type === CUSTOM)?.emojis,
    updateFavEmoji: (sticker: Sticker) => addFavoriteEmoji(sticker, true),

    async delFavoriteEmoji(sticker: Wanted): Promise<void> {
      const { done, failed, incomplete } = TEXTS.remove;
      // The server is asked with both, although the local list could do with the md5 alone.
      if (!sticker.mid || !sticker.md5) return requestTip.show({ errMsg: incomplete() });
      const answer = await save(
        sticker.md5,
        () => io().user.GoDelSticker(pick(sticker, ['mid', 'md5'])),
        inSet((stickers) => !stickers.some(isSame(sticker))),
      );
      if (!isResSuccess(answer)) return requestTip.show({ errMsg: failure(failed(), answer) });
      // Only after a success, so that a sticker which couldn't be deleted stays visible.
      delFavEmojiLocal(sticker);
      requestTip.show({ errMsg: done(), errStatus: 'success' });
    },

    /**
     * Moves the favourites of an earlier version to the server. Those that fail are tried again at
     * the next start.
     */
    async localFavEmo2Srv(): Promise<void> {
      const old = list(local.get(OLD_FAVOURITES)).map(record);
      local.remove('imgFavEmoji');
      if (old.length === 0) return;
      const isLeft = await Promise.all(
        old.map(async (entry) => {
          const sticker = readSticker(entry);
          const isMoved = await addFavoriteEmoji(sticker, false, true);
          // One that lacks a needed field would fail at every start, so it isn't kept for another
          // try.
          return !isMoved && NEEDED.every((name) => sticker[name]);
        }),
      );
      // The answers stand in the order of `old`, so the index leads back to the stored entry,
      // which is written again unconverted.
      const left = old.filter((_, at) => isLeft[at]);
      if (left.length > 0) local.set(OLD_FAVOURITES, left);
      else local.remove(OLD_FAVOURITES);
    },
  };
}
