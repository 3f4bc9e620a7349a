/*
 * Checks the pure functions that work out the order and the hiding of navigation items, with plain
 * records and no store. Orders are compared as joined text, so one string shows position and
 * completeness at once.
 */
import { expect, test } from 'vitest';
import { applyDrop, mergeOrder } from './nav-order';

const BUILT_IN = ['message', 'vantry', 'contact', 'workbench'];
/**
 * With workbenchPosReseted false, a merge also moves the workbench; the third case below sets it
 * to true to keep that step out.
 */
const none = { hideConf: {}, sortArr: [], workbenchPosReseted: false };

test.each([
  ['a first login', none, undefined, 'message,vantry,contact,workbench,A,B,favorite'],
  [
    'an app in the place of contacts takes the workbench along',
    none,
    'B',
    'message,vantry,contact,A,B,workbench,favorite',
  ],
  [
    'the order of the user stays, without what is gone',
    { ...none, sortArr: ['B', 'gone', 'message'], workbenchPosReseted: true },
    undefined,
    'vantry,contact,workbench,B,message,A,favorite',
  ],
])('%s', (_what, stored, instead, expected) => {
  const { confs } = mergeOrder(stored, BUILT_IN, ['A', 'B'], instead);
  expect(confs.sortArr.join()).toBe(expected);
});

test('a hidden item that is gone is forgotten', () => {
  // Only the entry for A survives, because no item with the other key exists any more.
  const stored = { ...none, hideConf: { A: 1, gone: 2 } };
  expect(mergeOrder(stored, BUILT_IN, ['A'], undefined).confs.hideConf).toEqual({ A: 1 });
});

test.each([
  [{ dragged: 'c', target: 'a', before: true, intoOther: false }, 'c,a,b', false],
  [{ dragged: 'a', target: 'b', before: false, intoOther: true }, 'b,a,c', true],
  [{ dragged: 'a', before: true, intoOther: false }, 'b,c,a', false],
])('dropping %o', (drop, order, isHidden) => {
  // The dragged item starts out hidden since 1. A drop on the column must remove that entry, and a
  // drop among the others must renew it to 5.
  const confs = { ...none, sortArr: ['a', 'b', 'c'], hideConf: { [drop.dragged]: 1 } };
  const next = applyDrop(confs, drop, 5);
  expect(next.sortArr.join()).toBe(order);
  expect(next.hideConf).toEqual(isHidden ? { [drop.dragged]: 5 } : {});
});
