import { expect, test } from 'vitest';
import { textsOf } from './values';

const dept = (dept_id: string, dept_name: string) => ({ dept_id, dept_name });

test.each([
  [
    'a chain reads from the top down, without the organisation',
    [{ dept_chain: [dept('369504626415473', 'B'), dept('7', 'A'), dept('0', 'Root')] }],
    ['A/B'],
  ],
  [
    'two posts take two rows',
    [{ dept_name: 'Sales', pos_name: 'Head' }, { dept_name: 'Design' }],
    ['Sales(Head)', 'Design'],
  ],
  ['a number is a text', 8021, ['8021']],
  ['what nobody can read is empty', { a: 1 }, ['']],
  ['nothing is empty', undefined, ['']],
  ['an empty list is empty', [], ['']],
])('%s', (_name, value, expected) => {
  expect(textsOf(value)).toEqual(expected);
});
