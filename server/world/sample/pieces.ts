/*
 * Offers a small vocabulary for writing sample messages: pictures, files, notices, cards,
 * passed-on messages and more. Each word is a Piece, or a function that makes one, and a Piece
 * does its work only when it is handed a Telling with the world, a look-up of users and the time.
 * Conversations can so be written down as plain data before there are any users or files. told
 * turns such an entry into type and items, taking a bare string as a text, and merged calls it
 * again for each message that it quotes.
 */
import type { Fields } from '../../wire/fields';
import {
  body,
  CARD,
  FILE,
  fileItem,
  IMAGE,
  imageItem,
  LINK,
  LOCATION,
  linkItem,
  locationItem,
  MERGED,
  MINI_APP,
  MIXED,
  NAME_CARD,
  nameCardItem,
  noticeItem,
  STRONG_NOTICE,
  senderOf,
  TEXT,
  textItem,
  tipsItem,
  VIDEO,
  VOICE,
  videoItem,
  voiceItem,
} from '../body';
import { TIPS } from '../messages';
import type { User, World } from '../world';
import { type SampleFile, sampleFile } from './media';

/** What a message holds that is more than a text. */
export interface Told {
  type: string;
  items: Fields[];
  /**
   * Only card sets it, and only when it was given one.
   */
  ba?: Fields;
}

/** The world that a message is told in, and when. */
interface Telling {
  world: World;
  user(account: string): User;
  time: number;
}

export type Piece = (telling: Telling) => Told;

/**
 * Width and height go into the message beside the file, so a picture needs its entry here under
 * the key that sampleFile knows it by.
 */
const SIZES = {
  photo: [1280, 800],
  board: [1000, 700],
  venue: [1120, 700],
  draft: [900, 600],
  cat: [160, 160],
} as const;
/**
 * No key may begin with “, for mixed tells texts from pictures by that first character and then
 * cuts it off: '“Hello' becomes the text Hello.
 */
type Picture = keyof typeof SIZES;

/**
 * voice takes only the keys listed here, so a new recording needs its length before it can be
 * used.
 */
const LENGTHS = { aboutVenue: 14_352, downstairs: 3040, contract: 5136 } as const;

function pictured(world: World, key: Picture, sticker = ''): Fields {
  const [width, height] = SIZES[key];
  return imageItem(sampleFile(world, key), width, height, sticker);
}

export const picture =
  (key: Picture): Piece =>
  ({ world }) => ({ type: IMAGE, items: [pictured(world, key)] });

export const sticker: Piece = ({ world }) => ({
  type: IMAGE,
  items: [pictured(world, 'cat', '1')],
});

/** Texts and pictures in one message. */
export const mixed =
  (...parts: (Picture | `“${string}`)[]): Piece =>
  ({ world }) => ({
    type: MIXED,
    items: parts.map((part) =>
      part.startsWith('“') ? textItem(part.slice(1)) : pictured(world, part as Picture),
    ),
  });

export const file =
  (key: SampleFile): Piece =>
  ({ world }) => ({ type: FILE, items: [fileItem(sampleFile(world, key))] });

export const voice =
  (key: keyof typeof LENGTHS): Piece =>
  ({ world }) => ({ type: VOICE, items: [voiceItem(sampleFile(world, key), LENGTHS[key])] });

export const film: Piece = ({ world }) => ({
  type: VIDEO,
  items: [videoItem(sampleFile(world, 'film'), 720, 450, 7000)],
});

export const place: Piece = ({ world }) => ({
  type: LOCATION,
  items: [
    locationItem(
      sampleFile(world, 'map'),
      '明远大厦 B 座',
      '徐汇区漕溪北路 88 号，3 楼东侧会议中心',
      ['121.4377', '31.1886'],
    ),
  ],
});

export const link =
  (url: string, title: string, content: string): Piece =>
  () => ({ type: LINK, items: [linkItem(url, title, content)] });

export const nameCard =
  (account: string): Piece =>
  ({ world, user }) => {
    const person = user(account);
    // The organisation is the person's own, found by cid. One that isn't in the world leaves the
    // name empty.
    const corp = world.corps.get(person.cid)?.name ?? '';
    return { type: NAME_CARD, items: [nameCardItem(person, corp)] };
  };

/** All but the last of the receivers have answered. */
export const strongNotice =
  (content: string, ...accounts: string[]): Piece =>
  ({ user, time }) => {
    const receivers = accounts.map(user);
    // The id is made from the time, so notices told at the same time would share it. The last
    // number counts those who have answered: 2 of 3 receivers. At least one account is needed for
    // it to make sense.
    const item = noticeItem(`sample-${time}`, receivers, content, time, receivers.length - 1);
    return { type: STRONG_NOTICE, items: [item] };
  };

/**
 * The line is given apart from the message, because a Piece such as a picture has no words of its
 * own to sum up.
 */
type Quoted = [account: string, says: string | Piece, line: string];

/** Messages that somebody passed on together: who said what, and the line that sums it up. */
export const merged =
  (title: string, ...quoted: Quoted[]): Piece =>
  (telling) => {
    const msgs = quoted.map(([account, says], at) => {
      // A quote may be any Piece, even another merged one. Only its type and items are taken over.
      const { type, items } = told(says, telling);
      // The quotes lie 60 apart and end before the message that carries them: three of them get
      // time - 180, time - 120 and time - 60, in the order in which they were given.
      const time = telling.time - 60 * (quoted.length - at);
      // body gives JSON text, which is parsed again so that the quotes nest as objects and not as
      // strings within the outer message.
      return JSON.parse(body(type, items, senderOf(telling.user(account)), time));
    });
    const sum = quoted.map(([account, , line]) => `${telling.user(account).name}：${line}`);
    return { type: MERGED, items: [{ combine: { text: title, msgs, sum } }] };
  };

/**
 * The title and path fit the sample plan of room 302, where 14, 16 and 17 are the three hours not
 * taken. A change to that plan has to be made here too.
 */
export const rooms: Piece = ({ world }) => ({
  type: MINI_APP,
  items: [
    {
      miniapp: {
        name: '会议室',
        title: '302 会议室还有 3 个空闲时段',
        desc: '今天 14:00 之后可以预订',
        logo_media_id: 'logo-2005',
        img_fid: sampleFile(world, 'rooms').fid,
        style: 1,
        showImg: 1,
        appId: '2005',
        path: 'pages/room?id=302',
        version_type: 'release',
      },
    },
  ],
});

/**
 * Spreading an undefined ba adds nothing, so the field is then missing altogether.
 */
export const card =
  (attachment: Fields, ba?: Fields): Piece =>
  () => ({ type: CARD, items: [{ attachment }], ...(ba && { ba }) });

/** The line that says who brought whom into the group. */
export const invited =
  (by: string, ...accounts: string[]): Piece =>
  ({ user }) => ({ type: TIPS, items: [tipsItem('invite', user(by), accounts.map(user))] });

/** A kind that only phones show. */
export const redPacket: Piece = () => ({
  type: '9',
  items: [{ redEnvelope: { title: '周五羽毛球，场地我包了', tip: '<LOW_VER>' } }],
});

export const told = (says: string | Piece, telling: Telling): Told =>
  typeof says === 'string' ? { type: TEXT, items: [textItem(says)] } : says(telling);
