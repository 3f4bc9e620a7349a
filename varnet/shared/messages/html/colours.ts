import { createAtom, type IAtom } from 'mobx';
import { mainState } from '../../page';
import { cdnHost } from '../../values/address';
import { Memo } from './memo';

const FOLDER = `${cdnHost}/js/highlight/11.5.0`;
const SCRIPT = `${FOLDER}/highlight.min.js`;

interface Highlighter {
  highlightAuto(code: string, languages?: string[]): { value: string };
  getLanguage(name: string): unknown;
  listLanguages(): string[];
}

declare global {
  var hljs: Highlighter | undefined;
}

export const isHighlightOn = (): boolean => mainState()?.mainInfo.codeHighlight === true;

/** Highlighting takes long: one text gets this many letters, and the rest of its code stays plain. */
const LETTERS = 2000;
/** All languages are tried, unless the block names its own. */
const LETTERS_NAMED = 5000;
/** The time for a short block is that for at least this many characters. */
const LEAST_OF_BLOCK = 100;

/** What is coloured while the page is drawn, as a share of what one text may have. */
const AT_ONCE = 0.2;
let leftOfTurn = AT_ONCE;
let isTurnEnding = false;

/** Texts that were drawn without their colours. Each has a turn to itself: a page full of code would stand still. */
const waiting = new Set<IAtom>();

let isRequested = false;
let isReady = false;

function endTurn(): void {
  isTurnEnding = false;
  const [next] = isReady ? waiting : [];
  leftOfTurn = next ? 1 : AT_ONCE;
  if (!next) return;
  waiting.delete(next);
  endTurnLater();
  next.reportChanged();
}

function endTurnLater(): void {
  if (!isTurnEnding) setTimeout(endTurn);
  isTurnEnding = true;
}

/** Lets the observer that draws the text draw it again in its turn. */
function awaitTurn(): void {
  const text = createAtom('colours of code', undefined, () => waiting.delete(text));
  if (text.reportObserved()) waiting.add(text);
  endTurnLater();
}

/** Runs each language once, with pauses: its first use takes milliseconds longer. */
function prepare(languages: string[]): void {
  const language = languages.pop();
  if (language) {
    globalThis.hljs?.highlightAuto('', [language]);
    setTimeout(() => prepare(languages));
    return;
  }
  isReady = true;
  endTurnLater();
}

const onLoad = (): void => prepare(globalThis.hljs?.listLanguages() ?? []);

function request(): void {
  if (isRequested) return;
  isRequested = true;
  if (globalThis.hljs) {
    onLoad();
    return;
  }
  // Every screen module has a copy of this file; the page needs one highlighter.
  const known = document.querySelector(`script[src="${SCRIPT}"]`);
  const script = known ?? Object.assign(document.createElement('script'), { src: SCRIPT });
  script.addEventListener('load', onLoad);
  if (known) return;
  const href = `${FOLDER}/highlight.min.css`;
  const styles = Object.assign(document.createElement('link'), { rel: 'stylesheet', href });
  document.head.append(styles, script);
}

if (isHighlightOn()) request();

const known = new Memo(60_000);

/** The colours that the code of one text has. */
export class Colours {
  #left = 1;
  #isWaiting = false;

  /** Some come later. */
  get isWaiting(): boolean {
    return this.#isWaiting;
  }

  /** The HTML of highlighted code; undefined if it stays plain, for now or for good. */
  of(code: string, language: string): string | undefined {
    const isNamed = language !== '' && globalThis.hljs?.getLanguage(language) !== undefined;
    const share = Math.max(code.length, LEAST_OF_BLOCK) / (isNamed ? LETTERS_NAMED : LETTERS);
    this.#left -= share;
    if (this.#left < 0) return undefined;
    const key = `${isNamed ? language : ''}\n${code}`;
    return known.get(key) ?? this.#find(key, share, code, isNamed ? [language] : undefined);
  }

  #find(key: string, share: number, code: string, languages?: string[]): string | undefined {
    request();
    if (!isReady || share > leftOfTurn) {
      if (!this.#isWaiting) awaitTurn();
      this.#isWaiting = true;
      return undefined;
    }
    leftOfTurn -= share;
    endTurnLater();
    const html = globalThis.hljs?.highlightAuto(code, languages).value;
    if (html !== undefined) known.set(key, html);
    return html;
  }
}
