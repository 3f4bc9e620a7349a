/*
 * Pins down what the exact parser makes of numbers, in both modes, and what it does with input it
 * can't read. By default every number becomes a text; with `false` only those that would lose
 * digits do.
 */
import { expect, it, vi } from 'vitest';
import { binIntJsonParse } from './bin-int-json-parse';

const ID = '7012345678901234567';
const NEXT = '7012345678901234568';

// Whole numbers beyond 2^53 - 1 keep their digits as written; others are printed from the double,
// so -2.50 gives '-2.5' and 12345678901234567.5 gives '12345678901234568'.
it.each([
  [
    `{"id":${ID},"n":[1,-2.50,1e3,{"m":${NEXT}}],"t":"x","b":true,"z":null}`,
    { id: ID, n: ['1', '-2.5', '1000', { m: NEXT }], t: 'x', b: true, z: null },
  ],
  [
    `[9007199254740991,-9007199254740993,${'9'.repeat(400)}]`,
    ['9007199254740991', '-9007199254740993', '9'.repeat(400)],
  ],
  // Both ids are the same double, so only their places tell them apart.
  [`{"b":${ID},"2":${NEXT},"1":{"c":${ID}}}`, { b: ID, 2: NEXT, 1: { c: ID } }],
  [`{"a":5,"b":${ID},"a":${NEXT}}`, { a: NEXT, b: ID }],
  [
    `{"a":1e20,"b":100000000000000000001,"c":12345678901234567.5}`,
    { a: '100000000000000000000', b: '100000000000000000001', c: '12345678901234568' },
  ],
  [
    JSON.stringify({ text: `":${ID},\\"`, id: 0 }).replace(':0', ` : ${NEXT} `),
    { text: `":${ID},\\"`, id: NEXT },
  ],
  // Texts that look like members with a long number, and members that don't.
  [`["a",":${ID},",{"b\\"c":${ID},"d\\\\":${NEXT}}]`, ['a', `:${ID},`, { 'b"c': ID, 'd\\': NEXT }]],
  [`{"list":[${ID},-${NEXT}], "名":${ID}}`, { list: [ID, `-${NEXT}`], 名: ID }],
  [ID, ID],
])('keeps every digit of %s', (text, value) => {
  expect(binIntJsonParse(text)).toEqual(value);
});

it('without allNum makes texts only of what a number would lose', () => {
  // `c` is 2^53 + 2 and `e` is 2^70: both are past the safe range, yet a double holds them
  // exactly, so they stay numbers.
  const text = `{"a":1,"b":${ID},"c":9007199254740994,"d":0.1,"e":1180591620717411303424,"1":2}`;
  expect(binIntJsonParse(text, false)).toEqual({
    a: 1,
    b: ID,
    c: 9007199254740994,
    d: 0.1,
    e: 2 ** 70,
    1: 2,
  });
});

it('keeps a member named __proto__ a plain member', () => {
  const value = binIntJsonParse(`{"__proto__":{"polluted":${ID}},"1":${ID}}`);
  // The member "1" comes first because objects list integer-like names before the others.
  expect(JSON.stringify(value)).toBe(`{"1":"${ID}","__proto__":{"polluted":"${ID}"}}`);
  expect(Object(value).polluted).toBeUndefined();
});

it('gives back what is no JSON text', () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const record = {};
  expect(['abc', '', 5, record].map((value) => binIntJsonParse(value))).toEqual([
    'abc',
    '',
    5,
    record,
  ]);
  // Some engines would read the first of these, and then fail to copy it.
  for (const depth of [1000, 1e5]) {
    const deep = '['.repeat(depth) + ']'.repeat(depth);
    expect([binIntJsonParse(deep), binIntJsonParse(deep, false)]).toEqual([deep, deep]);
  }
  // One error for 'abc' and four for the two depths in two modes, both beyond the limit of 500.
  // The empty text and the values that are no text return before parsing, so they log nothing.
  expect(logged).toHaveBeenCalledTimes(5);
});
