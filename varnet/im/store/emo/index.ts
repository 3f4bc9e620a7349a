/*
 * Keeps the emoji table, the emoji tabs, the reply names and the sticker sets in the state,
 * starting from the built-in table and adding what the server sends. Requests are built with
 * `asking`, which shares them and passes only successful answers that still count on to the state.
 * Loading the tabs leads on to the details of the reply tab, and these fill first the table and
 * then the reply names. The favourites and the loading of stickers use one `news` object, so that
 * changes made during a request are noticed.
 */
import { action } from 'mobx';
import { isResSuccess } from '../../../shared/answers/answer';
import { exceptNews, freshAnswers, type IsOld } from '../../../shared/answers/fresh-answers';
import { Latest } from '../../../shared/answers/latest';
import { overdue } from '../../../shared/answers/overdue';
import { sharedRequests } from '../../../shared/answers/shared-requests';
import { forgetHtml } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { io } from '../io';
import type { States } from '../states';
import { CUSTOM, favouriteStickers } from './favourites';
import { readEmojis, readStickerSets, readTabs } from './read';
import type { Emoji, EmojiTab, EmoState, Sticker } from './state';
import { emo2Url } from './table';

export type { Emoji, EmojiTab, Sticker, StickerSet } from './state';

/** The tab that tells what messages can be answered with. */
const REPLY_TAB = 3;

/**
 * If a name comes twice, the later entry wins.
 */
const byName = (emojis: readonly Emoji[]): Record<string, Emoji> =>
  Object.fromEntries(emojis.map((emoji) => [emoji.tips, emoji]));

/** Emoji and stickers: what comes with the client, what the server adds, what the user has collected. */
export function emojiActions({ emo: state }: Pick<States, 'emo'>) {
  const answers = new Latest(() => loginText('uid'));

  // Later parts win over earlier ones. The table is replaced by a new object and not changed in
  // place.
  const setTable = (...parts: EmoState['emoInfo'][]): void => {
    // Texts that were drawn without it are drawn anew.
    forgetHtml();
    // No prototype: texts come from others, and "constructor" is no emoji.
    state.emoInfo = Object.assign(Object.create(null), ...parts);
  };

  // Serves as start and as `destroy`. Emoji from the server go with the old table, while the reply
  // names stay.
  const init = action('数据初始化', (): void => {
    const address = local.getServerIp();
    const url = (path: string): string => `${address}/Emoticon/${path}.png`;
    setTable(byName([...emo2Url].map(([tips, path]) => ({ tips, url: url(path) }))));
    state.emoTabs = [];
    state.gifStickers = [];
  });

  const setEmoInfos = action('获取表情回复配置', (emojis: readonly Emoji[] = []): void => {
    // An answer without emoji changes nothing, which also saves drawing the texts anew.
    if (emojis.length === 0) return;
    setTable(state.emoInfo, byName(emojis));
  });

  const setReplyTips = action((tips: readonly string[]): void => {
    state.replyTips = tips;
  });

  /**
   * Shares one request among all who ask meanwhile. `take` only gets answers for the user who is
   * still logged in.
   */
  const asking = (
    ask: (id: string) => Promise<Rec>,
    take: (datas: Rec, isOld: IsOld) => void,
    news = freshAnswers(),
  ) =>
    sharedRequests(async (id) => {
      // Has to be taken before the request, so that the check afterwards notices whether this
      // answer still counts.
      const counts = answers.join();
      const { answer, isOld } = await news.ask(() => ask(id), id);
      if (counts() && isResSuccess(answer)) take(record(answer.datas), isOld);
      return answer;
    }, news);

  // An empty id sends no `tab_id`. `getEmoSync` asks in this way, the tabs ask with their own id.
  const details = asking(
    (id) => io().user.GoGetEmojiDetailList(id ? { tab_id: id } : {}),
    ({ detail_list }) => setEmoInfos(readEmojis(detail_list)),
  );

  const getEmoDetail = async (id: string): Promise<Emoji[]> =>
    readEmojis(record((await details(id)).datas).detail_list);

  async function readReplyTips(id: string): Promise<Rec> {
    const counts = answers.join();
    // When this returns, the emoji of the answer are already in the table, so the names set below
    // find their pictures.
    const answer = await details(id);
    if (!counts() || !isResSuccess(answer)) return answer;
    const tips = readEmojis(record(answer.datas).detail_list).map((emoji) => emoji.tips);
    // Without any names the present ones stay, so there is still something to reply with.
    if (tips.length > 0) setReplyTips(tips);
    else console.warn('[服务端数据异常] 缺少表情回复面板配置的emoji信息。');
    return answer;
  }

  async function getEmoReplyConf(tabs: readonly EmojiTab[]): Promise<void> {
    const id = tabs.find(({ tab_type }) => tab_type === REPLY_TAB)?._id;
    if (id) await overdue.ask('reply emojis', () => readReplyTips(id));
    else console.warn('[服务端数据异常] 缺少表情回复面板配置的tab信息。');
  }

  const tabs = asking(
    () => io().user.GoGetEmojiTabList(),
    action((datas) => {
      state.emoTabs = readTabs(datas.tab_list);
      // Not awaited: the tabs are ready without the reply names, which follow by a request of
      // their own.
      void getEmoReplyConf(state.emoTabs);
    }),
  );

  // Must be the same object for both: the favourites report their changes to it, and the request
  // for the stickers asks through it.
  const news = freshAnswers();
  const favourites = favouriteStickers(state, news);

  const stickers = asking(
    () => io().user.GoGetStickerList({ custom: '1' }),
    action((datas, isOld) => {
      // Read before the sets are replaced, as the stickers held so far are needed for the
      // comparison. Only the user's own set is compared, by md5; the others are taken as they
      // come.
      const known = favourites.readFavEmojis() ?? [];
      state.gifStickers = readStickerSets(datas.stickers).map((set) =>
        set.type === CUSTOM
          ? { ...set, emojis: exceptNews(set.emojis, known, ({ md5 }) => md5, isOld) }
          : set,
      );
    }),
    news,
  );

  // Looks through all sets and not just the user's own.
  const getEmojiItemByMid = (mid: string): Sticker | undefined =>
    state.gifStickers.flatMap(({ emojis }) => emojis).find((sticker) => sticker.mid === mid);

  return {
    init,
    destroy: init,
    setEmoInfos,
    getEmoDetail,
    getEmoReplyConf,
    getEmoSync: () => overdue.ask('emojis', () => details('')),
    getEmoTabs: () => overdue.ask('emoji tabs', () => tabs('')),
    getStickerList: () => stickers(''),
    // A name that the table lacks still gets an entry, without a picture, so the result is as long
    // as the list of names.
    getReplyEmojis: (): Emoji[] => state.replyTips.map((tips) => state.emoInfo[tips] ?? { tips }),

    /** The same list from a file of the content server. */
    async getAndSetReplyTips(): Promise<void> {
      // The time makes the address a new one for each call, so that no cached copy is used.
      const address = `${local.getServerIp()}/fed/web_liveupdate/emoji_reply.json?_t=${Date.now()}`;
      // A failed request, a bad status and unreadable JSON all end as null, which leaves the
      // present names in place.
      const answer: unknown = await fetch(address)
        .then((response) => (response.ok ? response.json() : null))
        .catch(() => null);
      const tips = list(answer).flatMap((name) => text(name) ?? []);
      if (tips.length > 0) setReplyTips(tips);
    },

    getEmojiItemByMid,
    hasImgEmoji: (mid: string): boolean => getEmojiItemByMid(mid) !== undefined,
    ...favourites,
  };
}
