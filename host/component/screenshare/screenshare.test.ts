/*
 * Puts a small script where the native add-on would lie and checks on which systems
 * `getWindowSources` loads it.
 */
import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { describeSystem } from '../../system';
import { getWindowSources } from '.';

const apps = mkdtempSync(join(tmpdir(), 'apps-'));
// The factory is hoisted above `apps`, which works because `apps` is read when `getAppPath` is
// called, not before.
vi.mock(import('../../config'), () => ({ getAppPath: (dir: string) => join(apps, dir) }));

afterAll(() => {
  rmSync(apps, { recursive: true });
  describeSystem('linux');
});

test('the add-on lists windows where the system has one', async () => {
  const folder = join(apps, 'win/screenshareutils');
  mkdirSync(folder, { recursive: true });
  writeFileSync(
    join(folder, 'index.js'),
    'exports.getWindowSources = ({ thumbnailSize }) => [thumbnailSize.width];',
  );
  const size = { width: 150, height: 150 };
  // The script is in place before the first round, so on release 6.1 the empty list comes from the
  // system check. On Windows 10 the width of 150 passes through the script and comes back.
  for (const [system, found] of [
    ['windows 6.1.7601', []],
    ['linux', []],
    ['windows 10.0.19045', [150]],
  ] as const) {
    describeSystem(system);
    expect(await getWindowSources(size, true)).toEqual(found);
  }
});
