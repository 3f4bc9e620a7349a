/*
 * Runs answers through `answered` and compares the resulting panel, written as one line of text.
 * The table covers server answers for the current text `ab` and the older text `a`; the last test
 * gives a plain string, which is looked for among local nodes.
 */
import { expect, test } from 'vitest';
import { answered, nothing, type Search } from './hits';
import { getData, type NodeTable } from './nodes';
import type { HitGroup } from './types';

const group = (title: string, ...keys: string[]): HitGroup => ({
  title,
  children: keys.map((key) => ({ key, name: key })),
});

/**
 * `loading` makes the next answer for `ab` count as the first. The group without children is
 * dropped on merging.
 */
const searching: Search = { ...nothing, value: 'ab', asked: 'ab', list: [{}], loading: true };

const shown = ({ list }: Search): string =>
  list.map(({ title, children }) => `${title}:${children?.map(({ key }) => key)}`).join(' ');

// Each row holds a name, the answers in order of arrival and the expected line. The first answer
// for `ab` ends `loading`, so a second one replaces the list, unless the first was empty and set
// `scrollEnd`.
test.each<[string, (string | HitGroup[])[][], string]>([
  [
    'the groups of one title become one',
    [['ab', [group('p', '1'), group('p', '1', '2')]]],
    'p:1,2',
  ],
  [
    'a later answer replaces the first',
    [
      ['ab', [group('p', '1')]],
      ['ab', [group('g', '3')]],
    ],
    'g:3',
  ],
  ['an older text counts until the answer comes', [['a', [group('p', '9')]]], 'p:9'],
  [
    'and never mixes with it',
    [
      ['a', [group('p', '9')]],
      ['ab', [group('p', '1')]],
    ],
    'p:1',
  ],
  [
    'or replaces it',
    [
      ['ab', [group('p', '1')]],
      ['a', [group('p', '9')]],
    ],
    'p:1',
  ],
  [
    'nothing found is the end',
    [
      ['ab', []],
      ['ab', [group('p', '1')]],
    ],
    '没有查找到数据:',
  ],
])('%s', (_, answers, expected) => {
  const end = answers.reduce(
    (search, [val, hits]) => answered(search, { val, hits }, new Map()),
    searching,
  );
  expect(shown(end)).toBe(expected);
});

test('without a server the typed characters are looked for in their order', () => {
  const nodes: NodeTable = new Map();
  const rules = {
    isRadio: false,
    selected: new Map(),
    disableKeys: new Set(''),
    disableChangeKeys: new Set(''),
  };
  getData(
    nodes,
    rules,
    ['张小三', '三张', '('].map((name) => ({ key: name, name })),
  );
  const search = (text: string) => shown(answered(searching, text, nodes));
  // The space is dropped and the pattern becomes 张, anything, 三, which 三张 doesn't match because of
  // its order.
  expect(search('张 三')).toBe('查找结果:张小三');
  // A lone bracket is no valid pattern, so nothing is found although a node has that very name.
  expect(search('(')).toBe('没有查找到数据:');
});
