/*
 * Checks how windows are numbered by application and which icon each one gets.
 */
import { expect, test } from 'vitest';
import { BLANK, grouped } from './groups';

const source = (name: string, icon?: string, processName?: string) => ({
  id: `window:${name}:0`,
  name,
  thumbnail: { empty: true, url: '' },
  appIcon: { empty: !icon, url: '', icon },
  processName,
});

// The first window of `office` sets the icon for both, so `report` gets `pen`. `music` has the
// same icon but no process, which makes it another group.
test('windows belong together by their process, else by their icon', () => {
  const windows = grouped([
    source('letter', 'pen', 'office'),
    source('report', 'sheet', 'office'),
    source('music', 'pen'),
    source('video', 'pen'),
    source('console'),
  ]);
  expect(windows.map(({ name, icon, group }) => [name, icon, group])).toEqual([
    ['letter', 'pen', 1],
    ['report', 'pen', 1],
    ['music', 'pen', 2],
    ['video', 'pen', 2],
    ['console', BLANK, 3],
  ]);
});
