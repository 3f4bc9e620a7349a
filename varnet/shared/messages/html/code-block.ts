import { createAtom } from 'mobx';
import { cdnHost } from '../../address';
import { mainState } from '../../page';
import { decodeHTML, encodeHTML } from './escape';

/** Highlighting takes long: one text gets this many letters, and the rest of its code stays plain. */
const LETTERS = 2000;
/** All languages are tried, unless the block names its own. */
const LETTERS_NAMED = 5000;
/** A block of a single letter takes as long as so many letters of a long one. */
const LEAST_OF_BLOCK = 100;

/**
 * A page of messages with nothing but code would stand still for a second. So what takes the time of one full text
 * is coloured at a time; the other texts wait for their turn, and are drawn anew then.
 */
const nextTurn = createAtom('colours of code');
let leftOfTurn = 1;

/** Not even for the smallest block. */
const isTurnOver = (): boolean => leftOfTurn < LEAST_OF_BLOCK / LETTERS_NAMED;

function spend(share: number): void {
  if (leftOfTurn === 1) {
    setTimeout(() => {
      leftOfTurn = 1;
      nextTurn.reportChanged();
    });
  }
  leftOfTurn -= share;
}

const FOLDER = `${cdnHost}/js/highlight/11.5.0`;

declare global {
  var hljs:
    | {
        highlightAuto(code: string, languages?: string[]): { value: string };
        getLanguage(name: string): unknown;
      }
    | undefined;
}

export const isHighlightOn = (): boolean => mainState()?.mainInfo.codeHighlight === true;

let isRequested = false;

function requestHighlighter(): void {
  if (isRequested) return;
  isRequested = true;
  const styles = Object.assign(document.createElement('link'), {
    rel: 'stylesheet',
    href: `${FOLDER}/highlight.min.css`,
  });
  const script = Object.assign(document.createElement('script'), {
    src: `${FOLDER}/highlight.min.js`,
    onload: () => nextTurn.reportChanged(),
  });
  document.head.append(styles, script);
}

if (isHighlightOn()) requestHighlighter();

/** Each block is a frame of its own: a page with thousands of them stands still. */
const MOST_BLOCKS = 30;

/** The code blocks of one text. */
export class CodeBlocks {
  #count = 0;
  #left = 1;
  #isWaiting: boolean | undefined;

  /** Their colours come later. */
  get isWaiting(): boolean {
    return this.#isWaiting === true;
  }

  /** The HTML of what stands between three back-quotes, itself escaped before. What is too much stays as written. */
  toHtml(content: string): string | undefined {
    this.#count += 1;
    if (content === '' || this.#count > MOST_BLOCKS) return undefined;
    const language = /^(\w+)\n/.exec(content)?.[1] ?? '';
    const code = decodeHTML(language ? content.slice(language.length + 1) : content)
      .replace(/^\n|\n$/, '')
      .replaceAll('&#34;', '"')
      .replaceAll('&#39;', "'");
    const start = `<span class="cb-delimiter sta">\`\`\`<i>${language}</i></span>`;
    const end = '<span class="cb-delimiter">```</span>';
    return `<pre class="code-block">${start}${this.#highlight(code, language)}${end}</pre>`;
  }

  #highlight(code: string, language: string): string {
    const { hljs } = globalThis;
    if (!hljs) requestHighlighter();
    this.#isWaiting ??= !hljs || isTurnOver();
    if (!hljs || this.#isWaiting) {
      nextTurn.reportObserved();
      return encodeHTML(code);
    }
    const isKnown = language !== '' && hljs.getLanguage(language) !== undefined;
    const letters = Math.max(code.length, LEAST_OF_BLOCK);
    const share = letters / (isKnown ? LETTERS_NAMED : LETTERS);
    this.#left -= share;
    if (this.#left < 0) return encodeHTML(code);
    spend(share);
    return hljs.highlightAuto(code, isKnown ? [language] : undefined).value;
  }
}
