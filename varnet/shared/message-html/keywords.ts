import { castArray, uniq } from 'lodash-es';
import { list, record, table, text } from '../read';
import { encodeRegx } from './escape';

/** Characters that HTML may write in another way. */
const VARIANTS = table({
  ' ': '(?:\\s|&nbsp;)',
  '<': '&lt;',
  '>': '&gt;',
  '&': '(?:&amp;|&)',
  '"': '(?:"|&quot;|&#34;)',
  "'": "(?:'|&#39;)",
});

const MARK = '<span class="hightlight">';
const TAG = `<(?:[^<>"']|"[^"]*"|'[^']*')*>`;
const ENTITY = '&#?\\w+;';

function markWord(html: string, word: string): string {
  const literal = Array.from(word, (sign) => VARIANTS[sign] ?? encodeRegx(sign)).join('');
  // What is marked already and what is markup is passed over.
  const pattern = new RegExp(`${MARK}[^<]*</span>|${TAG}|(${literal})|${ENTITY}`, 'gi');
  return html.replace(pattern, (found, hit) => (hit ? `${MARK}${hit}</span>` : found));
}

/**
 * Marks the keywords in the texts of an HTML fragment, never in its markup. Works on the text of the
 * fragment: nothing in it is loaded or run.
 */
export function highlightMsgHtmlKeyword(html: string, keywords?: string | string[]): string {
  return uniq(castArray(keywords ?? []))
    .filter(Boolean)
    .reduce(markWord, html);
}

const HIT_FIELDS = [
  'member.name',
  'content.cn',
  'content.en',
  'description.cn',
  'description.en',
  'worktag.cn',
  'worktag.en',
  'sender_name',
];

/** The searched keywords and the words that the server found for them. */
export function getHighKws(hit: unknown, keywords: string | string[]): string[] {
  const highlight = record(record(hit).highlight);
  const found = HIT_FIELDS.map((field) => text(list(highlight[field])[0]) ?? '').join('');
  const pieces = found.split('</hi>').slice(0, -1);
  const words = pieces.map((piece) =>
    piece.slice(1 + Math.max(piece.lastIndexOf('<'), piece.lastIndexOf('>'))),
  );
  return uniq([...castArray(keywords), ...words.filter(Boolean)]);
}
