import { EventEmitter } from 'node:events';
import en from '../words/en.json';
import zh from '../words/zh.json';

/** The client's texts in its languages; those of the host are among them. */
const packs = { zh, en } satisfies Record<string, typeof zh>;

export type Language = keyof typeof packs;

export const isLanguage = (code: unknown): code is Language =>
  typeof code === 'string' && Object.hasOwn(packs, code);

let spoken: Language = 'zh';
const changes = new EventEmitter<{ change: [] }>();
// Every open window of a mini-app hears of them.
changes.setMaxListeners(0);

/** What the host speaks: as the main page does, or did at the last start. */
export const language = (): Language => spoken;

/** The texts in the current language. To follow a change of it, use `onLanguageChange`. */
export const words = (): typeof zh => packs[spoken];

export function speak(code: Language): void {
  if (code === spoken) return;
  spoken = code;
  changes.emit('change');
}

/** Hears of changes until the function returned is called. */
export function onLanguageChange(act: () => void): () => void {
  changes.on('change', act);
  return () => changes.off('change', act);
}
