import { randomUUID } from 'node:crypto';
import { type Fields, nested, records, text } from '../wire/fields';
import type { User } from './directory';
import type { StoredFile } from './files';
import { TIPS } from './messages';

/** What clients show that don't know a kind of content. */
const UNKNOWN = '<LOW_VER>';

/** Kinds of messages, as bodies and records name them. */
export const TEXT = '1';
export const IMAGE = '4';
export const VOICE = '5';
export const VIDEO = '6';
export const LOCATION = '7';
export const LINK = '8';
export const NAME_CARD = '10';
export const CARD = '12';
export const FILE = '13';
export const QUOTE = '14';
export const STRONG_NOTICE = '15';
export const MERGED = '17';
export const MINI_APP = '18';
export const MIXED = '19';

interface Sender {
  uid: string;
  cid: string;
  name: string;
  avatar: string;
  isBot?: boolean;
}

export const senderOf = ({ uid, cid, name, avatar, isBot }: User): Sender => ({
  uid,
  cid,
  name,
  avatar,
  isBot,
});

interface Person {
  uid: string;
  name: string;
}

/** A person as notices and mentions name one. */
export const short = ({ uid, name }: Person) => ({ n: name, uid });

/** What stands in a body beside its content. */
interface Beside {
  at?: Person[];
  /** The quoted message. */
  rf?: Fields;
  reactions?: Fields[];
  /** Members of `r`: when the text was edited, who marked it. */
  root?: Fields;
  /** For messages of a channel: the application and the state. */
  ba?: Fields;
}

/** The content of a message as clients write it. */
export function body(
  type: string,
  items: Fields[],
  from: Sender,
  time: number,
  { at = [], root, ...beside }: Beside = {},
): string {
  const { uid, cid, name, avatar, isBot } = from;
  return JSON.stringify({
    dt: items,
    r: { g: randomUUID().replaceAll('-', '').toUpperCase(), ts: time, type, ...root },
    u: { d: 'web_im', ouid: uid, uid, cid, n: name, a: avatar, ...(isBot && { t: 'bot' }) },
    ...(at.length > 0 && { at: at.map(short) }),
    ...beside,
  });
}

export const textItem = (v: string): Fields => ({ txt: { v, tip: UNKNOWN } });

const extension = (name: string) => name.split('.').at(-1) ?? '';

/** What every item says of its file. */
const about = ({ fid, name, md5, size }: StoredFile) => ({
  mid: fid,
  n: name,
  md5,
  s: size,
  ext: extension(name),
  tip: UNKNOWN,
});

export function imageItem(file: StoredFile, w: number, h: number, sticker = ''): Fields {
  const dynamic = extension(file.name) === 'gif';
  return { img: { ...about(file), w, h, hd: true, dynamic, ...(sticker && { sticker }) } };
}

export const fileItem = (file: StoredFile): Fields => ({
  file: { ...about(file), dnl: false, oe: false, wm: false },
});

export function voiceItem({ fid, name, md5, size }: StoredFile, milliseconds: number): Fields {
  const fmt = extension(name) === 'amr' ? 'amr' : undefined;
  return { audio: { mid: fid, md5, s: size, d: milliseconds, fmt, tip: UNKNOWN } };
}

export const videoItem = (
  file: StoredFile,
  w: number,
  h: number,
  milliseconds: number,
): Fields => ({
  video: { ...about(file), w, h, d: milliseconds },
});

export const locationItem = (
  map: StoredFile,
  place: string,
  address: string,
  [longitude, latitude]: [string, string],
): Fields => ({ location: { mid: map.fid, place, address, longitude, latitude } });

export const linkItem = (url: string, title: string, content: string): Fields => ({
  link: { url, title, content, icon: '', tip: UNKNOWN },
});

export const nameCardItem = ({ uid, name, avatar }: User, cName: string): Fields => ({
  nameCard: { uid, n: name, mid: avatar, cName, tip: UNKNOWN },
});

/** A notice that its receivers have to answer; `accept` of them did. */
export const noticeItem = (
  callId: string,
  receivers: Person[],
  v: string,
  createTime: number,
  accept = 0,
): Fields => ({
  call: {
    accept,
    callId,
    createTime,
    delayTime: 0,
    receivers: { uids: receivers.map(({ uid }) => uid), names: receivers.map(({ name }) => name) },
    total: receivers.length,
    txt: { v },
  },
});

/** A line such as "张三 invited 李四": clients word it themselves from the event. */
export const tipsItem = (
  event: string,
  from: Person,
  receivers: Person[],
  notify = '',
): Fields => ({
  tips: {
    type: '1',
    tip: UNKNOWN,
    content: { sender: short(from), receiver: receivers.map(short), event, notify },
  },
});

export const tips = (
  event: string,
  from: Sender,
  receivers: Person[],
  time: number,
  notify = '',
): string => body(TIPS, [tipsItem(event, from, receivers, notify)], from, time);

/**
 * Whether a message is a notice, which clients show as said by themselves, or a card, which they show as an
 * application's. Clients name the type twice, and may write anything there.
 */
export const isReserved = (type: unknown, { dt, r }: Fields): boolean =>
  [text(type), text(nested(r).type)].some((one) => one === TIPS || one === CARD) ||
  records(dt).some((item) => 'tips' in item || 'attachment' in item);

/** What is left of a message that its author took back; he can write it anew from what it keeps. */
export function recalled(before: string, from: Sender, time: number): string {
  const { r, u, dt, at, rf } = nested(before);
  const content = {
    sender: short(from),
    receiver: [short(from)],
    event: 'recallMsg',
    notify: JSON.stringify({ r, u, dt, at, rf }),
    recallTime: String(time),
  };
  const root = { ...nested(r), type: TIPS };
  return JSON.stringify({ dt: [{ tips: { type: '3', tip: UNKNOWN, content } }], r: root, u });
}
