// @vitest-environment jsdom
import { autorun } from 'mobx';
import { afterEach, expect, test, vi } from 'vitest';
import { timeOfLong } from '../../../scripts/fastest';
import { clearPage, fakePage } from '../page/page.fake';
import {
  byteLen,
  dateFormat,
  fileSizeFromat,
  getMsgsTitle,
  parseQuoteAuthorName,
  stringCover,
  subByte,
  subByteCenter,
} from './formats';

afterEach(() => {
  clearPage();
  vi.useRealTimers();
});

/**
 * A text with a time but no zone is read as local time, and dayjs shows local time too, so the
 * expected texts hold in whatever zone the tests run.
 */
const at = (text: string) => new Date(text).getTime();

// 15 May 2024 is a Wednesday.
test.each([
  ['2024-05-15T08:05:09', ['08:05', '05-15 08:05:09', '08:05', '08:05:09']],
  ['2024-05-14T08:05:09', ['昨天', '05-14 08:05:09', '昨天 08:05', '昨天']],
  ['2024-05-12T08:05:09', ['星期日', '05-12 08:05:09', '星期日 08:05', '星期日']],
  ['2024-05-11T08:05:09', ['05-11', '05-11 08:05:09', '05-11 08:05', '05-11']],
  ['2024-04-30T08:05:09', ['04-30', '04-30 08:05:09', '04-30 08:05', '04-30']],
  ['2023-05-15T08:05:09', ['2023-05-15', '2023-05-15 08:05:09', '2023-05-15 08:05', '2023-05-15']],
])('%s, seen on 15 May 2024', (time, shown) => {
  vi.useFakeTimers({ now: at('2024-05-15T12:00:00') });
  // Saturday the 11th gets a date because its week began on 5 May, while yesterday's began on the
  // 12th. Mode 1 skips the words for days altogether.
  expect(([0, 1, 2, 3] as const).map((mode) => dateFormat(at(time), mode))).toEqual(shown);
});

test('what is shown of a time follows the day', () => {
  vi.useFakeTimers({ now: at('2024-05-15T23:50:00') });
  let shown = '';
  const stop = autorun(() => {
    shown = dateFormat(at('2024-05-15T18:30:00'), 2);
  });
  expect(shown).toBe('18:30');
  // The day is checked once a minute, so the check at 00:00 sees the new date and makes the
  // autorun draw again.
  vi.advanceTimersByTime(11 * 60_000);
  expect(shown).toBe('昨天 18:30');
  stop();
  expect(vi.getTimerCount()).toBe(0);
});

test('on the first of a month, its last day is not yesterday', () => {
  vi.useFakeTimers({ now: at('2024-06-01T12:00:00') });
  expect(dateFormat(at('2024-05-31T08:00:00'))).toBe('05-31');
  expect(dateFormat(Number.NaN, 1)).toBe('');
  vi.setSystemTime(at('2024-08-01T12:00:00'));
  // Yesterday is 31 July here: the same day number in another month must not count.
  expect(dateFormat(at('2024-08-31T08:00:00'))).toBe('08-31');
});

// 1048575 / 1024 is 1023.999, which is cut to 1023.99; rounding would show 1024KB. TB is the last
// unit, so larger sizes just grow.
test.each([
  [0, '0B'],
  ['none', '0B'],
  [-3, '-3B'],
  [1023, '1023B'],
  [1024, '1KB'],
  [1025, '1.00KB'],
  ['1536', '1.5KB'],
  [1024 ** 2 - 1, '1023.99KB'],
  [5 * 1024 ** 4, '5TB'],
  [2048 * 1024 ** 4, '2048TB'],
])('%s bytes are %s', (bytes, shown) => expect(fileSizeFromat(bytes)).toBe(shown));

test('texts are cut by the room that they take', () => {
  expect(byteLen('中文a')).toBe(5);
  expect(subByte('一二三四五六七八九十', 10)).toBe('一二三四…');
  expect(subByte('short', 10)).toBe('short');
  expect(subByte('illillillill', 8)).toBe('illillillill'); // as narrow as six letters
  // The ellipsis takes 2 of the 9, and 7 hold three halves of emoji at 2 each. The lone half at
  // the end is then dropped.
  expect(subByte('😀😀😀😀😀😀', 9)).toBe('😀…');
  expect(subByte('中文', 1)).toBe('…');
});

test('a long file name keeps its end', () => {
  const name = '2024年第二季度桌面客户端产品评审会议纪要最终版.docx';
  // The tail becomes "终版.docx", 7 letters and 9 wide, since its narrow dot adds room. The start
  // gets 30 - 7 = 23 and fills 22 with its ellipsis, which makes 31.
  const shown = subByteCenter(name, 30, 8);
  expect(shown).toMatch(/^2024年第二季度.*….*版\.docx$/);
  expect(byteLen(shown)).toBeLessThanOrEqual(31);
  expect(subByteCenter('a.docx', 30, 8)).toBe('a.docx');
});

test.each(['中', '@', 'i', '😀'])('100,000 times %s takes no time', (letter) => {
  const cut = (text: string) => [
    subByte(text, 60),
    subByteCenter(text, 60, 8),
    parseQuoteAuthorName(text),
  ];
  expect(timeOfLong(cut, letter)).toBeLessThan(50);
});

test('numbers below ten get a zero', () => {
  expect([stringCover(7), stringCover(12)]).toEqual(['07', 12]);
});

test('forwarded messages are named after who talked', () => {
  fakePage({ login: { name: '张三' } });
  expect(getMsgsTitle('2', '群')).toBe('群聊的聊天记录');
  expect(getMsgsTitle('1', '李四')).toBe('李四和张三的聊天记录');
  expect(getMsgsTitle('1', '张三')).toBe('张三的聊天记录');
});

// Only the first colon ends the author. An empty replacement still replaces, unlike undefined, and
// of "@@" one mark stays so that the author is not empty.
test.each([
  ['@张三:hi: you', undefined, '张三：hi: you'],
  ['“@张三：hi', '', 'hi'],
  ['no author', '', 'no author'],
  [':x', '', ':x'],
  ['@@:x', undefined, '@：x'],
])('the author of the quote %j', (text, replacement, result) => {
  expect(parseQuoteAuthorName(text, replacement)).toBe(result);
});
