/*
 * Collects emoticons whose SVG holds neither shapes nor a plain text label, so a failure names
 * them.
 */
import { expect, test } from 'vitest';
import { drawn, EMOTICONS } from './emoticons';

test('every emoticon has a picture of its own, also on machines without a font for emoji', () => {
  const isDrawn = (svg: string) => /<(path|g)\b/.test(svg) || /<text[^>]*>[\w+-]+</.test(svg);
  expect(EMOTICONS.filter((emoticon) => !isDrawn(drawn(emoticon)))).toEqual([]);
});
