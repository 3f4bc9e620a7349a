import type { Person } from '../../types';
import { CodeBlocks, isHighlightOn } from './code-block';
import { convert, type EmojiMap } from './convert';
import { highlightMsgHtmlKeyword } from './keywords';
import { Memo } from './memo';

const memo = new Memo(3000);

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
  const uids = people.map(({ uid }) => uid);
  const key = JSON.stringify([text, keywords, uids, readers ?? null, mode, highlight]);
  const known = memo.get(key);
  if (known !== undefined) return known;

  const isPlain = mode === 'mismatchedUrl';
  const codeBlocks = highlight ? new CodeBlocks() : undefined;
  const html = convert(text, { people, emojis, readers, isPlain, codeBlocks });
  const marked = keywords?.length ? highlightMsgHtmlKeyword(html, keywords) : html;
  if (!codeBlocks?.isWaiting) memo.set(key, marked);
  return marked;
}
