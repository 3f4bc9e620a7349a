/*
 * Runs one fixed selection of five entries, each of another kind, through resultOf for several
 * request types. Since the input stays the same, the differences between the answers show what
 * each type keeps, drops or renames.
 */
import type { PickerItemType, SelectionEntry } from 'component-kit';
import { expect, test } from 'vitest';
import { resultOf } from './result';

/**
 * The kind and the child count sit in the first path element, where resultOf looks for them.
 */
const entry = (key: string, itemType: PickerItemType, more = {}): SelectionEntry => ({
  key,
  name: key,
  path: [{ itemType, ...more }],
});

const chosen = [
  entry('person', 'user'),
  entry('member', 'groupUser'),
  entry('group', 'cloudGroup'),
  entry('app', 'app'),
  entry('dept', 'dept', { childrenNumber: 30 }),
];

test('an answer holds what its caller can use', () => {
  const { users, departments } = resultOf('userAndDept', chosen);
  expect(users).toMatchObject([{ emplId: 'person', avatar: '' }, { emplId: 'member' }]);
  expect(departments).toEqual([{ name: 'dept', departmentId: 'dept', userCount: 30 }]);

  const conversation = resultOf('conversation', chosen);
  expect(conversation).toMatchObject({ chatId: 'person', title: 'person', type: '1' });
  expect(conversation.conversations).toMatchObject([
    { chatId: 'person', type: '1' },
    { chatId: 'member', type: '1' },
    { chatId: 'group', type: '2' },
    { chatId: 'app', type: '3' },
    { id: 'dept', name: 'dept', type: 'dept' },
  ]);
  expect(resultOf('any', chosen)).toEqual({ selectedList: chosen });
  // With nothing chosen there is no first conversation to spread, so chatId and title are absent,
  // not empty.
  expect(resultOf('conversation', [])).toEqual({ conversations: [] });
});
