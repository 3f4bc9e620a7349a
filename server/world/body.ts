import { randomUUID } from 'node:crypto';
import type { Fields } from '../wire/fields';
import type { User } from './directory';
import type { StoredFile } from './files';
import { TIPS } from './messages';

/** What clients show that don't know a kind of content. */
const UNKNOWN = '<LOW_VER>';

export const TEXT = '1';
export const IMAGE = '4';
export const FILE = '13';

interface Sender {
  uid: string;
  cid: string;
  name: string;
  avatar: string;
}

export const senderOf = ({ uid, cid, name, avatar }: User): Sender => ({ uid, cid, name, avatar });

interface Person {
  uid: string;
  name: string;
}

const short = ({ uid, name }: Person) => ({ n: name, uid });

/** The content of a message as clients write it. */
export function body(
  type: string,
  items: Fields[],
  from: Sender,
  time: number,
  mentions: Person[] = [],
): string {
  return JSON.stringify({
    dt: items,
    r: { g: randomUUID().replaceAll('-', '').toUpperCase(), ts: time, type },
    u: { d: 'web_im', ouid: from.uid, uid: from.uid, cid: from.cid, n: from.name, a: from.avatar },
    ...(mentions.length > 0 && { at: mentions.map(short) }),
  });
}

export const textItem = (v: string): Fields => ({ txt: { v, tip: UNKNOWN } });

const extension = (name: string) => name.split('.').at(-1) ?? '';

export const imageItem = (file: StoredFile, w: number, h: number): Fields => ({
  img: {
    mid: file.fid,
    n: file.name,
    md5: file.md5,
    s: file.size,
    w,
    h,
    ext: extension(file.name),
    hd: true,
    dynamic: false,
    tip: UNKNOWN,
  },
});

export const fileItem = (file: StoredFile): Fields => ({
  file: {
    mid: file.fid,
    n: file.name,
    s: file.size,
    md5: file.md5,
    ext: extension(file.name),
    dnl: false,
    oe: false,
    tip: UNKNOWN,
    wm: false,
  },
});

/** A line such as "张三 invited 李四": clients word it themselves from the event. */
export function tips(
  event: string,
  from: Sender,
  receivers: Person[],
  time: number,
  notify = '',
): string {
  const content = { sender: short(from), receiver: receivers.map(short), event, notify };
  return body(TIPS, [{ tips: { type: '1', tip: UNKNOWN, content } }], from, time);
}
