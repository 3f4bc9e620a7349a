import { castArray, uniq } from 'lodash-es';
import { beginningOf } from '../../values/beginning';
import { list, record, table, text } from '../../values/read';
import { encodeRegx } from './escape';

/** Characters that HTML may write in another way. */
const VARIANTS = table({
  ' ': '(?:\\s|&nbsp;)',
  '<': '&lt;',
  '>': '&gt;',
  '&': '&(?:amp;|(?!#?\\w+;))',
  '"': '(?:"|&quot;|&#34;)',
  "'": "(?:'|&#39;)",
});

const patternOf = (word: string): string =>
  Array.from(word, (sign) => VARIANTS[sign] ?? encodeRegx(sign)).join('');

const MARK = '<span class="hightlight">';
const MARK_END = '</span>';
const TAG = /<(?:[^<>"']|"[^"]*"|'[^']*')*>/y;
const ENTITY = /&#?\w+;/y;
const LONGEST_ENTITY = 10;

/** Tells text from markup, at places that are asked for from left to right. */
class Markup {
  readonly #html: string;
  #nextTag: number;

  constructor(html: string) {
    this.#html = html;
    this.#nextTag = html.indexOf('<');
  }

  /** Where the markup ends that the place lies in: the place itself when it lies in a text. */
  endAround(at: number): number {
    while (this.#nextTag >= 0 && this.#nextTag < at) {
      const end = this.#endOfTag(this.#nextTag);
      if (end > at) return end;
      this.#nextTag = this.#html.indexOf('<', end);
    }
    const before = Math.max(0, at - LONGEST_ENTITY);
    const entity = this.#html.slice(before, at).lastIndexOf('&');
    return entity < 0 ? at : Math.max(at, this.#endOf(ENTITY, before + entity));
  }

  /** What is marked already counts as markup. */
  #endOfTag(at: number): number {
    const isMark = this.#html.startsWith(MARK, at);
    const markEnd = isMark ? this.#html.indexOf(MARK_END, at) : -1;
    return markEnd < 0 ? this.#endOf(TAG, at) : markEnd + MARK_END.length;
  }

  #endOf(pattern: RegExp, at: number): number {
    pattern.lastIndex = at;
    return pattern.test(this.#html) ? pattern.lastIndex : at + 1;
  }
}

/**
 * Marks the keywords in the texts of an HTML fragment, never in its markup. Works on the text of the
 * fragment: nothing in it is loaded or run.
 */
export function highlightMsgHtmlKeyword(html: string, keywords?: string | string[]): string {
  const words = uniq(castArray(keywords ?? [])).filter(Boolean);
  if (words.length === 0) return html;
  // Hits without a gap get one mark: a text can hold very many.
  const pattern = new RegExp(`(?:${words.map(patternOf).join('|')})+`, 'gi');
  const markup = new Markup(html);
  let marked = '';
  let done = 0;
  for (let hit = pattern.exec(html); hit; hit = pattern.exec(html)) {
    const end = markup.endAround(hit.index);
    if (end > hit.index) pattern.lastIndex = end;
    else {
      marked += `${html.slice(done, hit.index)}${MARK}${hit[0]}${MARK_END}`;
      done = pattern.lastIndex;
    }
  }
  return marked + html.slice(done);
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

/** More of a word is not looked for: there is only room for its beginning. */
const LONGEST_WORD = 100;

/** The searched keywords and the words that the server found for them. */
export function getHighKws(hit: unknown, keywords: string | string[]): string[] {
  const highlight = record(record(hit).highlight);
  const found = HIT_FIELDS.map((field) => text(list(highlight[field])[0]) ?? '').join('');
  const pieces = found.split('</hi>').slice(0, -1);
  const words = pieces.map((piece) => {
    const start = 1 + Math.max(piece.lastIndexOf('<'), piece.lastIndexOf('>'));
    return beginningOf(piece.slice(start), LONGEST_WORD);
  });
  return uniq([...castArray(keywords), ...words.filter(Boolean)]);
}
