/*
 * Turns text into toneless Latin syllables by looking each character up in a map that the first
 * search builds from READINGS and later ones share.
 */
import { READINGS } from './table';

const MODES = {
  firstToUpperCase: (syllable: string) => syllable.charAt(0).toUpperCase() + syllable.slice(1),
  onlyFirst: (syllable: string) => syllable.charAt(0),
};

type PinyinMode = keyof typeof MODES;

let readings: ReadonlyMap<string, string> | undefined;

function read(): ReadonlyMap<string, string> {
  const found = new Map<string, string>();
  // A line is one syllable in a–z followed by its characters. A character on two lines keeps the
  // later syllable.
  for (const [, syllable = '', characters = ''] of READINGS.matchAll(/^([a-z]+)(.+)$/gm)) {
    for (const character of characters) found.set(character, syllable);
  }
  return found;
}

function search(character: string, mode?: PinyinMode): string {
  readings ??= read();
  // An unlisted character becomes '' in each mode, so it drops out of the result.
  const syllable = readings.get(character) ?? '';
  return mode ? MODES[mode](syllable) : syllable;
}

/** How Chinese names read in Latin letters, without tones. Other letters and digits stay as they are. */
export const pinyin = {
  search,
  get: (text = '', mode?: PinyinMode): string =>
    text
      .replace(/[^a-zA-Z0-9\u4E00-\u9FAF]/g, '')
      .replace(/[\u4E00-\u9FAF]/g, (character) => search(character, mode)),
};
