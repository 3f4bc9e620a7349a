/*
 * Serves the emoticons and stickers that clients offer while writing and replying. Emoticons are
 * the same for everybody: the lists give their addresses, and the open endpoints draw them under
 * the same paths. Each user has his own collected pictures, by file id, and his own stickers,
 * newest first. Adding or removing a sticker replaces that list and sends a notice with the
 * sticker concerned.
 */
import type { Call, Endpoints, OpenEndpoints } from '../handler';
import { notify } from '../notices';
import { Raw, Refusal } from '../wire/answer';
import { type Fields, text } from '../wire/fields';
import { drawn, EMOTICONS } from '../world/emoticons';
import { perUser } from '../world/per-user';
import { type Sticker, stickerSetsOf } from '../world/stickers';

const PANEL_TAB = '1';
const REPLY_TAB = '3';

/** Offered under a message, the six of the quick row first. */
const REPLIES =
  'DONE 强 +1 OK 收到 抱拳 微笑 大笑 笑哭 捂脸 得意 流泪 惊呆 疑问 吃瓜 爱心 心碎 加油 鼓掌 感谢 比耶 欢呼 庆祝 玫瑰 狗头 666 合十 握手 弱'.split(
    ' ',
  );

const STICKERS_CHANGED = '11003';
const ADDED = '110031';
const REMOVED = '110032';

/**
 * The list sits inside an object because handlers replace it as a whole; the object stays, so
 * later calls see the new list.
 */
const stickersOf = perUser(() => ({ list: [] as Fields[] }), 'stickers');
const emojisOf = perUser(() => new Map<string, string>(), 'emoji');

/**
 * The addresses depend on the visit, so the records are made anew for each call.
 */
const records = ({ addresses }: Call, wanted = EMOTICONS) =>
  wanted.map(({ name, path }) => ({ tips: name, url: `${addresses.http}/${path}` }));

/**
 * Keeps the order of the names above and skips a name that has no emoticon, which would otherwise
 * leave a hole in the tab.
 */
const REPLY_EMOTICONS = REPLIES.flatMap(
  (name) => EMOTICONS.find((emoticon) => emoticon.name === name) ?? [],
);

const stickerRecord = ({ file, name, width, height }: Sticker): Fields => ({
  mid: file.fid,
  md5: file.md5,
  size: String(file.size),
  ext: file.name.split('.').at(-1),
  width: String(width),
  height: String(height),
  name,
  inline: false,
});

/**
 * The digest must match; the file id only counts if it is sent. Two stickers with equal digests
 * but different files are thus told apart by a request that names `mid`.
 */
const sameAs = (input: Fields) => (sticker: Fields) =>
  sticker.md5 === text(input.md5) && (!input.mid || sticker.mid === text(input.mid));

export const endpoints: Endpoints = {
  'im/user/emoji/tabList': (_input, { addresses }) => {
    const icon = `${addresses.http}/${EMOTICONS[0]?.path}`;
    const tabs = [
      { _id: PANEL_TAB, tab_type: 1, tab_icon: icon, tab_name: '表情' },
      { _id: REPLY_TAB, tab_type: 3, tab_icon: icon, tab_name: '表情回复' },
    ];
    return { datas: { tab_list: tabs } };
  },

  /** Without a tab, all of them. */
  'im/user/emoji/detailList': (input, call) => {
    // A tab id that isn't known gets the full list as well.
    const isReply = text(input.tab_id) === REPLY_TAB;
    return { datas: { detail_list: records(call, isReply ? REPLY_EMOTICONS : EMOTICONS) } };
  },

  'im/user/emoji/collect': (input, { world, me }) => {
    const fid = text(input.fid);
    if (!world.files.get(fid)) throw new Refusal('10001013', '图片不存在');
    emojisOf(world, me.uid).set(fid, text(input.tips));
  },
  'im/user/emoji/remove': (input, { world, me }) => {
    emojisOf(world, me.uid).delete(text(input.fid));
  },

  'gointerface/client/stickerList': (_input, { world, me }) => {
    const own = stickersOf(world, me.uid).list;
    // Sets are numbered from 1 by position, while the user's own stickers, placed before them,
    // have the type 'custom'. A set without stickers has no icon.
    const sets = stickerSetsOf(world).map(({ name, stickers }, at) => ({
      type: String(at + 1),
      iconFid: stickers[0]?.file.fid ?? '',
      tabName: name,
      emojis: stickers.map(stickerRecord),
    }));
    const favourites = { type: 'custom', iconFid: '', tabName: '收藏', emojis: own };
    return { datas: { stickers: [favourites, ...sets] } };
  },

  /** A sticker that is there already moves to the front with its new values. */
  'gointerface/client/sticker/add': (input, call) => {
    const { mid, md5, size, ext, width, height } = input;
    if (!call.world.files.get(text(mid))) throw new Refusal('10001013', '图片不存在');
    // Built from named fields, so that the other fields of the request, such as its token, don't
    // end up in the list or the notice.
    const sticker = { mid, md5, size, ext, width, height, name: '', inline: false };
    const stickers = stickersOf(call.world, call.me.uid);
    const isSame = sameAs(input);
    // Filtering before the new one is put in front keeps the list free of doubles: adding B to A,
    // B, C gives B, A, C.
    stickers.list = [sticker, ...stickers.list.filter((other) => !isSame(other))];
    notify(call, call.me.uid, STICKERS_CHANGED, { event: ADDED, datas: sticker }, call.session);
    return { datas: sticker };
  },

  'gointerface/client/sticker/del': (input, call) => {
    const stickers = stickersOf(call.world, call.me.uid);
    const gone = stickers.list.find(sameAs(input));
    if (!gone) throw new Refusal('10001013', '表情不存在');
    // Compared by identity, so exactly the sticker named in the notice goes, even if others have
    // the same digest.
    stickers.list = stickers.list.filter((sticker) => sticker !== gone);
    notify(call, call.me.uid, STICKERS_CHANGED, { event: REMOVED, datas: gone }, call.session);
  },
};

/**
 * One endpoint for each emoticon, made when the module loads; the drawing itself is made on
 * request.
 */
export const openEndpoints: OpenEndpoints = {
  ...Object.fromEntries(
    EMOTICONS.map((emoticon) => [
      emoticon.path,
      () => new Raw(200, 'image/svg+xml', drawn(emoticon)),
    ]),
  ),
  'fed/web_liveupdate/emoji_reply.json': () =>
    new Raw(200, 'application/json', JSON.stringify(REPLIES)),
};
