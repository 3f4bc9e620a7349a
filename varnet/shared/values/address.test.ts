/*
 * Tables of addresses for reading parameters out and putting them in.
 */
import { expect, test } from 'vitest';
import { addUrlQuery, getParam } from './address';

// Only the first "=" splits a piece, so `sign` keeps "a==". Pieces without "=" or without a name
// are dropped, and a broken percent code stays as it was.
test.each([
  ['/p?a=1&b=x+y%21#h', false, { a: '1', b: 'x y!' }],
  ['/p#c=3', true, { c: '3' }],
  ['/p?a=1#c=3', true, { a: '1', c: '3' }],
  ['/p?flag&a=&=x', false, { a: '' }],
  ['/p?sign=a==&bad=%E4%', false, { sign: 'a==', bad: '%E4%' }],
  ['/p', false, {}],
  [undefined, false, {}],
])('the parameters of %s', (address, hashAsQuery, params) => {
  expect(getParam(address, hashAsQuery)).toEqual(params);
});

// A "?" behind the "#" belongs to the hash.
test.each([
  [{ t: 1 }, '/p?b=2#x', '/p?t=1&b=2#x'],
  [{ t: 1 }, '/p?', '/p?t=1'],
  [{ t: 1 }, '/p#x?y', '/p?t=1#x?y'],
  [{}, '/p?b=2', '/p?&b=2'],
  [{ name: '张 三&+' }, undefined, 'name=%E5%BC%A0%20%E4%B8%89%26%2B'],
  [{ name: '\ud83d', none: undefined }, undefined, 'name=%EF%BF%BD'],
])('%j put into %s', (params, address, result) => {
  expect(addUrlQuery(params, address)).toBe(result);
});
