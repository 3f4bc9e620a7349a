import dayjs from 'dayjs';
import ondrel from 'ondrel';
import { getText } from '../lang';
import { withColon } from '../lang/punctuation';
import { loginText } from '../page';
import { followDay } from './day';

const WEEKDAYS = ['星期日', '星期一', '星期二', '星期三', '星期四', '星期五', '星期六'];

const sunday = (day: dayjs.Dayjs) => day.subtract(day.day(), 'day');

/**
 * Time of day for today, then "yesterday", the weekday and the date. Modes 1 and 2 always add the time.
 * Observers are drawn anew when another day has begun.
 */
export function dateFormat(milliseconds: number, mode: 0 | 1 | 2 | 3 = 0): string {
  followDay();
  const time = dayjs(milliseconds);
  // Messages come with whatever their senders take for a time.
  if (!time.isValid()) return '';
  const today = dayjs();
  const clock = time.format(mode === 1 || mode === 3 ? 'HH:mm:ss' : 'HH:mm');
  const suffix = mode === 1 || mode === 2 ? ` ${clock}` : '';
  if (!time.isSame(today, 'year')) return time.format('YYYY-MM-DD') + suffix;

  if (mode !== 1 && time.isSame(today, 'month')) {
    if (time.isSame(today, 'day')) return clock;
    const yesterday = today.subtract(1, 'day');
    if (time.isSame(yesterday, 'day')) return getText('sessionPage.message.time', '昨天') + suffix;
    if (sunday(time).isSame(sunday(yesterday), 'day')) {
      return getText('sessionPage.weeks', WEEKDAYS)[time.day()] + suffix;
    }
  }
  return time.format('MM-DD') + suffix;
}

/** At most two decimals, cut and not rounded. */
export function fileSizeFromat(bytes: unknown): string {
  let size = Number(bytes) || 0;
  const units = ['B', 'KB', 'MB', 'GB', 'TB'];
  let unit = 0;
  while (size >= 1024 && unit < units.length - 1) {
    size /= 1024;
    unit += 1;
  }
  const [shown] = /^-?\d+(\.\d{1,2})?/.exec(String(size)) ?? ['0'];
  return shown + units[unit];
}

const isWide = (unit: number): boolean => unit > 0xff;

/** Display width: Chinese characters count 2. */
export function byteLen(text = ''): number {
  let width = 0;
  for (let index = 0; index < text.length; index += 1) {
    width += isWide(text.charCodeAt(index)) ? 2 : 1;
  }
  return width;
}

const count = (text: string, pattern: RegExp): number => text.match(pattern)?.length ?? 0;

/** The start of a text that takes about as much room as `limit` letters, by the look of its letters. */
function cut(text: string, limit: number): string {
  let room = Math.max(limit, 0);
  room += count(text.slice(0, room), /[il|.,;:`]/g);
  room += Math.floor(count(text.slice(0, room), /[1j]/g) / 3);

  let end = 0;
  for (let used = 0; end < Math.min(text.length, room) && used < room; end += 1) {
    const unit = text.charCodeAt(end);
    if (isWide(unit) && used === room - 1) break;
    used += isWide(unit) || /[A-HJ-Z]/.test(text[end] ?? '') ? 2 : 1;
  }
  return text.slice(0, end);
}

/** Shortens a text to a display width. */
export function subByte(text = '', limit = 999, ellipsis = '…'): string {
  if (byteLen(text) <= limit) return text;
  const start = cut(text, limit - byteLen(ellipsis));
  if (start === text) return text; // its letters are so narrow that it fits
  return start.replace(/[\ud800-\udbff]$/, '') + ellipsis;
}

/** Like `subByte`, but the end stays, so that a file keeps its extension. */
export function subByteCenter(text = '', limit = 999, tailLimit = 0, ellipsis = '…'): string {
  if (tailLimit <= 0) return subByte(text, limit, ellipsis);
  const tail = endOf(text, tailLimit);
  const start = text.slice(0, text.length - tail.length);
  return subByte(start, limit - tail.length, ellipsis) + tail;
}

function endOf(text: string, limit: number): string {
  if (byteLen(text) <= limit) return text;
  // More letters than this never fit, however narrow they are.
  const backwards = text
    .slice(-3 * limit)
    .split('')
    .reverse()
    .join('');
  const end = text.slice(text.length - cut(backwards, limit).length);
  return end.replace(/^[\udc00-\udfff]/, '');
}

export const stringCover = (value: number): string | number => (value < 10 ? `0${value}` : value);

/** Title of several messages forwarded as one. */
export function getMsgsTitle(sessionType: string, name: string): string {
  if (sessionType === ondrel.CONVERSATION_TYPE_GROUP) {
    return getText('messageForward.ofGroup', '群聊的聊天记录');
  }
  const own = loginText('name') || '-';
  if (name === own) return getText('messageForward.ofPerson', '$0的聊天记录', [own]);
  return getText('messageForward.ofPeople', '$0和$1的聊天记录', [name, own]);
}

/** Tidies the author at the start of a quote, "@name:", or puts something else in its place. */
export function parseQuoteAuthorName(text: string, replacement?: string): string {
  const end = text.search(/[:：]/);
  if (end <= 0) return text;
  const marks = /^[“"@]*/.exec(text)?.[0].length ?? 0;
  const author = text.slice(Math.min(marks, end - 1), end);
  return (replacement ?? withColon(author)) + text.slice(end + 1);
}
