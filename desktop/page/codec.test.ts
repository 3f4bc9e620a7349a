/*
 * Sends values through the codec and back, and checks both what must survive the trip and what
 * must be refused.
 */
import { expect, test } from 'vitest';
import { codec } from '../page-codec';

const carry = (value: unknown) => codec.decode(codec.encode(value));

test.each([
  ['nothing', undefined],
  ['odd numbers', [Number.NaN, -0, Number.POSITIVE_INFINITY, 2n ** 80n]],
  ['a record with "nothing" in it', { a: undefined, b: null, ['__proto__']: 1 }],
  ['collections', new Map<unknown, unknown>([[new Date(5), new Set([[undefined]])]])],
  ['bytes of several kinds', [new Float32Array([1.5]), new Uint8Array(2), new ArrayBuffer(3)]],
  ['a part of a larger buffer', new Uint8Array([1, 2, 3, 4]).subarray(1, 3)],
  ['what looks like our own marks', { '\u0001': 'date', value: 3 }],
])('%s comes out as it went in', (_, value) => {
  expect(carry(value)).toStrictEqual(value);
});

test('large bytes travel beside the text', () => {
  // Both arrays exceed the codec's limit of 65536 bytes, so the text holds only the places [0,
  // 70000] and [70000, 150000] and stays short.
  const value = [new Uint8Array(70_000).fill(1), 'a', new Uint8Array(80_000).fill(2)];
  const parts: Uint8Array[] = [];
  const text = codec.encode(value, parts);
  expect(text.length).toBeLessThan(200);
  // Copying into a new Uint8Array gives a buffer that begins with the first part, as the places in
  // the text presume.
  expect(codec.decode(text, new Uint8Array(Buffer.concat(parts)).buffer)).toStrictEqual(value);
});

test('functions are refused', () => {
  expect(() => codec.encode({ act: () => {} })).toThrow('could not be cloned');
});
