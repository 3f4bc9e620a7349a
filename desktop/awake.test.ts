/*
 * Checks on Linux that the machine is held awake from a wish made before followPower until the
 * last overlapping wish ends. A shell script plays the inhibiting program, and a file that exists
 * just while it runs shows the state.
 */
import { chmodSync, existsSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { followPower } from './awake';
import { powerSaveBlocker } from './power';

const folder = mkdtempSync(join(tmpdir(), 'awake-test-'));
const mark = join(folder, 'awake');
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test.runIf(process.platform === 'linux')(
  'the machine stays awake from the first wish to the end of the last, whatever its desktop lacks',
  async () => {
    // Stands for the system's own program, which runs another one meanwhile.
    const program = join(folder, 'systemd-inhibit');
    // The script blocks in read until its input closes, then removes the mark by absolute path,
    // since PATH holds nothing but this folder.
    writeFileSync(program, `#!/bin/sh\n: > '${mark}'\nread -r _\n/bin/rm '${mark}'\n`);
    chmodSync(program, 0o755);
    vi.stubEnv('PATH', folder);
    // KDE puts kde-inhibit first; the folder lacks it, so the failed spawn must lead on to
    // systemd-inhibit.
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'KDE');
    const early = powerSaveBlocker.start('prevent-app-suspension');
    followPower();
    const isAwake = (expected: boolean) =>
      vi.waitFor(() => expect(existsSync(mark)).toBe(expected));
    await isAwake(true);
    const later = powerSaveBlocker.start('prevent-app-suspension');
    powerSaveBlocker.stop(early);
    await isAwake(true);
    powerSaveBlocker.stop(later);
    await isAwake(false);
  },
);
