/*
 * Runs the shell's way of showing a file against scripts that stand in for the system's programs
 * and log their calls.
 */
import { chmodSync, mkdtempSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';
import { shell } from './shell';

const folder = mkdtempSync(join(tmpdir(), 'shell-test-'));
const log = join(folder, 'log');
afterAll(() => {
  vi.unstubAllEnvs();
  rmSync(folder, { recursive: true });
});

test.runIf(process.platform === 'linux')(
  'a file is shown marked in its folder, or else the folder alone',
  async () => {
    // Nothing but the scripts can be found now; they name their interpreter in full and use only
    // what it has built in.
    vi.stubEnv('PATH', folder);
    const install = (name: string, code: number) => {
      // Logs the last argument other than the empty "string:" that ends the dbus-send call.
      const script = `#!/bin/sh\nfor last; do [ "$last" = string: ] || file=$last; done
        echo "${name} $file" >> '${log}'\nexit ${code}\n`;
      writeFileSync(join(folder, name), script);
      chmodSync(join(folder, name), 0o755);
    };
    install('xdg-open', 0);
    // With 0 the file counts as marked; with 1 its folder is opened by xdg-open as well.
    for (const code of [0, 1]) {
      install('dbus-send', code);
      writeFileSync(log, '');
      shell.showItemInFolder('/home/me/报告, 1.pdf');
      const marked = 'dbus-send array:string:file:///home/me/%E6%8A%A5%E5%91%8A%2C%201.pdf\n';
      const opened = code ? 'xdg-open /home/me\n' : '';
      // The call returns before the programs have run, so the log is polled.
      await vi.waitFor(() => expect(readFileSync(log, 'utf8')).toBe(marked + opened));
    }
  },
);
