// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { readStateOf } from './read-state';
import { inOrderOfInterest } from './readers';

// The third and fourth values are receivers and readers: 10 and 7 leave 3, hence 3人未读. Both '0'
// and undefined count as no receivers.
test.each([
  ['1', '1', '2', '1', '未读'],
  ['1', '1', '2', '2', '已读'],
  ['2', '1', '10', '7', '3人未读, list'],
  ['2', '1', '10', '10', '全部已读'],
  ['2', '1', '0', '0', '全部未读, list'],
  ['1', '1', undefined, undefined, '全部未读, list'],
  ['3', '1', '2', '1', undefined],
])('in a conversation %s a message %s for %s that %s have seen: %s', (...given) => {
  const [conversation, type, userNumber, readNumber, expected] = given;
  const state = readStateOf({ type, userNumber, readNumber }, conversation);
  // Folds hasList into the text, so one string checks both; an undefined state stays undefined.
  expect(state && state.text + (state.hasList ? ', list' : '')).toBe(expected);
});

test('the mentioned come first, then the followed, each in their own order', () => {
  // b is mentioned and followed: it keeps its place among the mentioned, after d, and bears both
  // marks.
  const entries = inOrderOfInterest(['a', 'b', 'c', 'd', 'e'], ['d', 'b'], ['e', 'b', 'c']);
  expect(
    entries.map(({ uid, isAt, isFollow }) => `${uid}${isAt ? '@' : ''}${isFollow ? '*' : ''}`),
  ).toEqual(['d@', 'b@*', 'e*', 'c*', 'a']);
});
