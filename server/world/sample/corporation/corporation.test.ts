/*
 * Builds the corporation of 50,000 people once and checks its size, its tree of departments and
 * the search for people against it.
 */
import { expect, test } from 'vitest';
import { findPeople } from '../../../hits';
import { childDepts, colleagues, membersBelow, ROOT } from '../../directory';
import { World } from '../../world';
import { addCorporation } from './index';

test('a large organisation is found by name, reading, initials and account, and counted quickly', () => {
  const world = new World({ tokenLifetime: 60 });
  addCorporation(world, '');
  const [{ cid = '' } = {}] = world.corps.values();
  const everybody = colleagues(world, cid);
  expect([everybody.length, world.depts.size]).toEqual([50_000, 3000]);
  // Users and departments share one set here, so an id used for both would make it smaller than
  // 53,000.
  expect(new Set([...world.users.keys(), ...world.depts.keys()]).size).toBe(53_000);

  const top = childDepts(world, cid, ROOT);
  const sizes = top.map(({ id }) => membersBelow(world, cid, id).length);
  expect(sizes[0]).toBe(5000);
  // Together the top departments hold everybody: nobody's post points outside the tree.
  expect(sizes.reduce((sum, size) => sum + size)).toBe(50_000);

  const [wanted] = findPeople(everybody, '王晓明');
  if (!wanted) throw new Error('There is nobody of that name');
  for (const words of ['wangxiaoming', 'Wang Xiao', 'wxm', wanted.account]) {
    // Compares by identity: the search has to answer the very user objects it was given, not
    // copies.
    expect(findPeople(everybody, words)).toContain(wanted);
  }
});
