import type { Person } from '../../types';
import { CodeBlocks } from './code-block';
import { isHighlightOn } from './colours';
import { convert, type EmojiMap } from './convert';
import { highlightMsgHtmlKeyword } from './keywords';
import { Memo } from './memo';

const memo = new Memo(3000);

/** Call it when the table of emoji has changed: names of new emoji were converted as text. */
export const forgetHtml = (): void => memo.clear();

let lists = 0;
const known = new WeakMap<readonly Person[], number>();

/** Tells lists of people apart without reading them: a message can mention thousands. */
function numberOf(people: readonly Person[]): number {
  if (people.length === 0) return 0;
  const number = known.get(people) ?? ++lists;
  known.set(people, number);
  return number;
}

/** The HTML of a message's text. "mismatchedUrl" leaves its addresses as plain text. */
export function msgTxt2html(
  text: unknown,
  people: readonly Person[] = [],
  emojis: EmojiMap = {},
  keywords?: string | string[],
  readers?: readonly string[],
  mode?: 'mismatchedUrl',
): string {
  const highlight = isHighlightOn();
  const key = JSON.stringify([text, keywords, numberOf(people), readers, mode, highlight]);
  const done = memo.get(key);
  if (done !== undefined) return done;

  const isPlain = mode === 'mismatchedUrl';
  const codeBlocks = highlight ? new CodeBlocks() : undefined;
  const html = convert(text, { people, emojis, readers, isPlain, codeBlocks });
  const marked = keywords?.length ? highlightMsgHtmlKeyword(html, keywords) : html;
  if (!codeBlocks?.isWaiting) memo.set(key, marked);
  return marked;
}
