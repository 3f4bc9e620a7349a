// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { optionsOf } from './options';

// The number 7 becomes the key "7", an `id` serves as key, a name that is an object is left out,
// and entries without a key vanish.
test('who is chosen at the start may be named in any way that programs have', () => {
  const selectedUsers = [
    7,
    { id: 12, type: 'dept' },
    { key: '3', name: { first: 'Li' } },
    null,
    {},
  ];
  const { selectedList } = optionsOf({ selectedUsers });
  expect(selectedList).toEqual([
    '7',
    { key: '12', type: 'dept', path: [] },
    { key: '3', path: [] },
  ]);
});
