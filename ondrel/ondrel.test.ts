/*
 * Checks the merged code table for members lost on the way and for values that are no texts.
 */
import { expect, test } from 'vitest';
import { analytics } from './analytics';
import { application } from './application';
import { constants } from './constants';
import { errors } from './errors';
import ondrel from './index';
import { project } from './project';

test('no table takes a member of another', () => {
  const tables = [errors, constants, application, project, analytics];
  const names = tables.flatMap((table) => Object.keys(table));
  // The sum over the single tables equals the size of the merged one only if no name occurs twice.
  expect(names).toHaveLength(177);
  expect(Object.keys(ondrel)).toHaveLength(177);
});

test('every code is a text', () => {
  const others = Object.entries(ondrel).filter(([, value]) => typeof value !== 'string');
  expect(others.map(([name]) => name)).toEqual([
    'USER_AVATAR_BG_COLOR_CONF',
    'USER_COMPOUND_SURNAMES',
    'METADATA',
  ]);
  expect(new Set(ondrel.USER_COMPOUND_SURNAMES).size).toBe(81);
});
