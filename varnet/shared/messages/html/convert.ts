import type { Person } from '../../types';
import { text as asText, record } from '../../values/read';
import type { CodeBlocks } from './code-block';
import { withBreaks, withoutPiles } from './drawable';
import { encodeAmpersands, encodeAttribute, encodeBlanks, encodeHTML, unkonwnMsg } from './escape';
import { type FoundLink, findLinks } from './links';
import { Mentions, mentionHtml, nameToId } from './mentions';

/** Patterns of the marks inside message texts, as the composer uses them too. */
export const atRegStr = '@([^@\\u2004]+)\\u2004';
export const emojiRegStr = '\\[([^\\n\\[\\]]+)\\]';
export const codeRegStr = '```([^]*?)```\\n?';

const AT = new RegExp(atRegStr, 'iy');
const EMOJI = new RegExp(emojiRegStr, 'iy');
const CODE = new RegExp(codeRegStr, 'iy');

/** Where anything can begin that is more than the letters and blanks that it is. */
const CANDIDATE = /[\w.-]+|[@[`]/g;

const BRACKETS: Readonly<Record<string, string>> = {
  ')': '(',
  '}': '{',
  ']': '[',
  '】': '【',
  '」': '「',
};

export type EmojiMap = Readonly<Record<string, { url?: string } | undefined>>;

interface Conversion {
  people: readonly Person[];
  emojis: EmojiMap;
  readers?: readonly string[];
  /** Leave addresses as plain text. */
  isPlain: boolean;
  /** Nothing: code isn't shown as such. */
  codeBlocks?: CodeBlocks;
}

const anchor = (href: string, text: string): string =>
  `<a href="${href}" class="panel-link-default" target="_blank">${text}</a>`;

function linkHtml(text: string, { kind, start, end }: FoundLink): string {
  const found = text.slice(start, end);
  if (kind === 'mail') return anchor(`mailto:${found}`, found);
  if (kind === 'domain') return anchor(`http://${found}`, found);
  const last = found.slice(-1);
  // A link in brackets ends before the closing one.
  if (start === 0 || BRACKETS[last] !== text[start - 1]) return anchor(found, found);
  const inner = found.slice(0, -1);
  return anchor(inner, inner) + last;
}

/** Turns one escaped text into HTML, from left to right. */
class Converter {
  readonly #text: string;
  readonly #options: Conversion;
  readonly #mentions: Mentions;
  readonly #readers: ReadonlySet<string> | undefined;
  /** A text can mention one person very often. */
  readonly #spans = new Map<string, string>();
  #html = '';
  #done = 0;

  constructor(text: string, options: Conversion) {
    this.#options = options;
    this.#mentions = new Mentions(options.people);
    this.#readers = options.readers && new Set(options.readers);
    this.#text = encodeAmpersands(nameToId(text, this.#mentions));
  }

  run(): string {
    CANDIDATE.lastIndex = 0;
    for (let found = CANDIDATE.exec(this.#text); found; found = CANDIDATE.exec(this.#text)) {
      const [mark] = found;
      if (mark === '@') this.#mention(found.index);
      else if (mark === '[') this.#emoji(found.index);
      else if (mark === '`') this.#code(found.index);
      else if (!this.#options.isPlain) this.#links(found.index, CANDIDATE.lastIndex);
      CANDIDATE.lastIndex = Math.max(CANDIDATE.lastIndex, this.#done);
    }
    return this.#html + encodeBlanks(withBreaks(this.#text.slice(this.#done)));
  }

  /** What lies between `start` and `end` becomes `html`, and isn't looked at again. */
  #put(start: number, end: number, html: string): void {
    // Without text before it, nothing has to be escaped: thousands of mentions may stand side by
    // side.
    const isBeside = start === this.#done;
    this.#html += isBeside
      ? html
      : encodeBlanks(withBreaks(this.#text.slice(this.#done, start))) + html;
    this.#done = end;
  }

  #match(pattern: RegExp, at: number, toHtml: (content: string) => string | undefined): void {
    pattern.lastIndex = at;
    const found = pattern.exec(this.#text);
    if (found) this.#put(at, pattern.lastIndex, toHtml(found[1] ?? '') ?? found[0]);
  }

  #mention(at: number): void {
    this.#match(AT, at, (typed) => {
      const person = this.#mentions.get(typed);
      if (!person) return undefined;
      const span = this.#spans.get(typed) ?? mentionHtml(person, typed, this.#readers);
      this.#spans.set(typed, span);
      return span;
    });
  }

  #emoji(at: number): void {
    this.#match(EMOJI, at, (name) => {
      const url = asText(record(this.#options.emojis[name]).url);
      if (!url) return undefined;
      const shown = name.replaceAll('"', '&quot;');
      return `<img data-emoji="${shown}" src="${encodeAttribute(url)}" alt="[${shown}]" class="item-emoji" />`;
    });
  }

  #code(at: number): void {
    const { codeBlocks } = this.#options;
    if (codeBlocks) this.#match(CODE, at, (code) => codeBlocks.toHtml(code));
  }

  #links(start: number, end: number): void {
    for (const link of findLinks(this.#text, start, end)) {
      this.#put(link.start, link.end, linkHtml(this.#text, link));
    }
  }
}

export function convert(text: unknown, options: Conversion): string {
  const escaped = withoutPiles(unkonwnMsg(encodeHTML(text))).replace(/\r\n?/g, '\n');
  return new Converter(escaped, options).run();
}
