/*
 * Turns glyphs into SVG texts: code points give an icon name, the name gives the drawing. Each
 * call reads both JSON files anew, so pass many glyphs at once.
 */
import { readFileSync } from 'node:fs';
import { createRequire } from 'node:module';
import type { IconifyChars, IconifyJSON } from '@iconify-json/fluent-emoji-flat';

const { resolve } = createRequire(import.meta.url);
const read = (name: string) =>
  JSON.parse(readFileSync(resolve(`@iconify-json/fluent-emoji-flat/${name}.json`), 'utf8'));

/**
 * Spreading keeps surrogate pairs whole: 😀 gives "1f600".
 */
const codeOf = (glyph: string) =>
  [...glyph].map((letter) => letter.codePointAt(0)?.toString(16)).join('-');

/** Pictures of emoji, since not every machine has a font for them. */
export function drawEmoji(glyphs: string[]): Map<string, string> {
  const chars: IconifyChars = read('chars');
  const { icons, width, height }: IconifyJSON = read('icons');
  return new Map(
    glyphs.map((glyph) => {
      // Tries "2764-fe0f" first, then "2764" without the variation selector; an unknown glyph ends
      // as an empty picture.
      const name = chars[codeOf(glyph)] ?? chars[codeOf(glyph.replaceAll('\ufe0f', ''))] ?? '';
      const size = `viewBox="0 0 ${width} ${height}" width="72" height="72"`;
      const body = icons[name]?.body ?? '';
      return [glyph, `<svg xmlns="http://www.w3.org/2000/svg" ${size}>${body}</svg>`];
    }),
  );
}
