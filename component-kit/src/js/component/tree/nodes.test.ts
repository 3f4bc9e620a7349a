/*
 * Checks how ticks spread through the node table and which entries come out as chosen. Each test
 * builds a small tree with `build`, ticks or unticks keys through `setChecked`, then reads the
 * marks with `state` or the selection with `chosen`. Two of them call `getData` again with a
 * place, as the picker does when children load later.
 */
import { expect, test } from 'vitest';
import { getData, type NodeTable, type Rules, setChecked } from './nodes';
import { getSelected, type Selection, selectedSize } from './selection';
import type { PickerItem } from './types';

const person = (key: string, more: Partial<PickerItem> = {}): PickerItem => ({
  key,
  name: key,
  itemType: 'user',
  ...more,
});
/**
 * The number stays 30 however few children are given, so sizes come from what a department claims
 * and not from what the tree shows.
 */
const dept = (key: string, children: PickerItem[], more: Partial<PickerItem> = {}): PickerItem => ({
  key,
  name: key,
  itemType: 'dept',
  childrenNumber: 30,
  children,
  ...more,
});

function build(items: PickerItem[], rules: Partial<Rules> = {}) {
  const list: NodeTable = new Map();
  const selected: Selection = new Map();
  const whole: Rules = {
    isRadio: false,
    selected,
    disableKeys: new Set(''),
    disableChangeKeys: new Set(''),
    ...rules,
  };
  getData(list, whole, items);
  const state = (...keys: string[]) => keys.map((key) => list.get(key)?.typeChecked);
  // `setChecked` changes only the nodes, so `getSelected` must bring `selected` up to date first.
  // A test that reads `selected` directly has to call this before.
  const chosen = () => {
    getSelected(list, selected);
    return [...selected.keys()];
  };
  return { list, rules: whole, selected, state, chosen };
}

const fixed = { isChangeChecked: false };

test('who stands at two places is ticked at both, and each department follows', () => {
  const { list, state } = build([dept('a', [person('1'), person('2')]), dept('b', [person('1')])]);
  setChecked(list, ['1'], true);
  expect(state('a', 'b', '1')).toEqual([2, 1, 1]);
  setChecked(list, ['1'], false);
  expect(state('a', 'b', '1')).toEqual([0, 0, 0]);
});

test.each([
  ['first', [person('1', { ...fixed, checked: true }), person('2')], 2],
  ['last', [person('2'), person('1', { ...fixed, checked: true })], 0],
])('a fixed tick counts for the department only when it stands %s', (_, people, expected) => {
  const { list, state } = build([dept('a', [...people, person('3')])]);
  setChecked(list, ['3'], true);
  // `typeOf` goes by order: a fixed tick sets the type only while none is set. First, it gives 1,
  // and the unticked next person makes that 2; after an unticked person it is skipped, and 0
  // stays.
  setChecked(list, ['3'], false);
  expect(state('a')).toEqual([expected]);
});

test('a ticked department is chosen as one, and falls apart when somebody leaves it', () => {
  const { list, selected, chosen } = build([
    dept('top', [dept('a', [person('1'), person('2')]), dept('b', []), person('3')]),
  ]);
  setChecked(list, ['top'], true);
  expect(chosen()).toEqual(['top']);
  expect(selectedSize(list, selected.values())).toBe(30);
  // This leaves "a" and "top" at 2, so their parts count singly: 1 for "2", 30 for "b" and 1 for
  // "3" make 32.
  setChecked(list, ['1'], false);
  expect(chosen()).toEqual(['2', 'b', '3']);
  expect(selectedSize(list, selected.values())).toBe(32);
});

test('whose people are all ticked one by one isn’t chosen with those whom the tree doesn’t show', () => {
  const { list, state, chosen } = build([dept('a', [person('1'), person('2')])]);
  setChecked(list, ['1', '2'], true);
  // The type follows from the children, but `settle` leaves `isWhole` false, unlike a tick on the
  // department itself.
  expect(state('a')).toEqual([1]);
  expect(chosen()).toEqual(['1', '2']);
});

test('who is taken out of a department is out of all lists in which it stands', () => {
  const { list, state, chosen } = build([
    dept('top', [dept('a', [person('1'), person('2')])]),
    dept('own', [dept('a', [])]),
  ]);
  // "a" is one node with two places. The tick goes down through both, and so reaches people who
  // are listed only below "top".
  setChecked(list, ['own'], true);
  setChecked(list, ['1'], false);
  expect(state('own', 'top')).toEqual([2, 2]);
  expect(chosen()).toEqual(['2']);
});

test.each([
  ['ticked one is ticked wherever else it stands open', ['top'], [1, 1, 1]],
  ['closed one tells it who of it is ticked', ['1'], [2, 2, 2]],
])('a department that loads below a %s', (_, ticked, expected) => {
  const a = dept('a', [person('1'), person('2')]);
  const { list, rules, state } = build([dept('own', [a]), dept('top', [])]);
  setChecked(list, ticked, true);
  // With "top" ticked, "a" takes its tick on being placed and, having a second place, passes it to
  // "1", "2" and "own". With only "1" ticked, "a" is at 2 and `settle` carries that up to "top".
  getData(list, rules, [dept('a', [])], list.get('top')?.paths.values().next().value);
  expect(state('own', 'a', 'top')).toEqual(expected);
});

test('who can’t be chosen stays out when his ticked department loads', () => {
  const { list, rules, chosen } = build([dept('a', [], { isSelected: false })], {
    disableChangeKeys: new Set(['1']),
  });
  setChecked(list, ['a'], true);
  const people = [person('1'), person('2')];
  // "1" is fixed while its parent is not, so `addPlace` doesn't hand it the parent's tick.
  getData(list, rules, people, list.get('a')?.paths.values().next().value);
  expect(chosen()).toEqual(['2']);
});

test('a list that is nothing to choose itself hands its tick on', () => {
  const { list, chosen } = build([
    { key: '-2', name: 'contacts', isSelected: false, children: [person('1'), person('2')] },
  ]);
  setChecked(list, ['-2'], true);
  expect(chosen()).toEqual(['1', '2']);
});

test('nobody can be ticked who is in already, also not with his department', () => {
  const { list, chosen } = build([dept('a', [person('1'), person('2')], { isSelected: false })], {
    disableKeys: new Set(['1']),
  });
  setChecked(list, ['a'], true);
  expect(chosen()).toEqual(['2']);
});
