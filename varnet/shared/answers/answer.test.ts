// @vitest-environment jsdom
import { codeError, errList, errMsg } from 'relvo';
import { afterEach, expect, test } from 'vitest';
import en from '../../../words/en.json';
import lang from '../lang';
import { codeOf, isLost, isResSuccess, isUnanswered, reasonOf } from './answer';

test.each([
  [{ err_code: '0' }, 0],
  [{ res: { err_code: '10000007' } }, 10_000_007],
  // The library leaves an empty code where a server has sent nonsense.
  [{ err_code: '', res: { err_code: '' } }, -1],
  [{ res: { err_code: null } }, -1],
  [undefined, -1],
])('the code of %j is %i', (answer, code) => {
  expect(codeOf(answer)).toBe(code);
  expect(isResSuccess(answer)).toBe(code === 0);
});

afterEach(() => {
  lang.data = {};
});

/**
 * Goes down through nested objects and lists to their leaves, so that tables of different depth
 * become one flat list. What is no object stays as a list of one.
 */
const textsOf = (value: unknown): unknown[] =>
  value instanceof Object ? Object.values(value).flatMap(textsOf) : [value];

test('what the library says of a failure is said in the user’s language', () => {
  lang.data = en;
  const said = [codeError().err_msg, ...textsOf(errList), ...textsOf(errMsg)].filter(
    (text) => typeof text === 'string' && text !== '' && text !== errList['0'],
  );
  // Had the filter left nothing, the check of the reasons below would pass without having looked
  // at one.
  expect(said.length).toBeGreaterThan(10);
  const reasons = said.map((err_msg) => reasonOf({ err_code: '-1', err_msg }));
  // Finds Han characters and empty texts. A text of the library that `LIBRARY_WORDS` lacks comes
  // back unchanged, and so is caught here.
  expect(reasons.filter((reason) => /\p{Script=Han}|^$/u.test(reason))).toEqual([]);
  // The empty outer text gives way to that of `res`, and words that aren't in the table are passed
  // on as the server wrote them.
  expect(reasonOf({ err_msg: '', res: { err_msg: '预算不足' } })).toBe('预算不足');
});

test('an answer that made no sense is none, whatever a server refuses', () => {
  // `{}` has no code and counts as -1. The code 31 is neither negative nor `NO_SENSE`, so the
  // server has answered.
  expect([codeError(), {}, { err_code: '31' }].map(isUnanswered)).toEqual([true, true, false]);
});

test('a server that has too much to do says neither yes nor no', () => {
  const codes = ['-5', '500', '429', '0', '404', '10001002'];
  // -5 is below 0, and 429 and 500 are in `NOT_NOW`. 404 isn't, so it counts as an answer to the
  // request itself.
  expect(codes.filter((err_code) => isLost({ err_code }))).toEqual(['-5', '500', '429']);
});
