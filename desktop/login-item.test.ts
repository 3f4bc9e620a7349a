/*
 * Tests the login entry on a real folder and with a real shell. The first test switches the
 * setting through `app` and compares it with the file on disk; the second feeds a hard command
 * through `entryFor` and lets `sh` take it apart again.
 */
import { execFileSync } from 'node:child_process';
import { mkdtempSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, test } from 'vitest';
import { app } from './app';
import { entryFor } from './login-item';

/**
 * The entry goes below `appData`, so this has to point to a temporary folder before the first
 * test, or the user's own login entries would change.
 */
const config = mkdtempSync(join(tmpdir(), 'pellin-login-'));
app.setPath('appData', config);

const isOn = () => app.getLoginItemSettings().openAtLogin;

test.runIf(process.platform === 'linux')('starting at login is the system’s to know', () => {
  const folder = join(config, 'autostart');
  expect(isOn()).toBe(false);
  app.setLoginItemSettings({ openAtLogin: true });
  expect(isOn()).toBe(true);
  const [name = ''] = readdirSync(folder);
  expect(name).toMatch(/\.desktop$/);
  const entry = readFileSync(join(folder, name), 'utf8');
  expect(entry).toContain(process.argv[1]);

  // What the user switches off in the system's own settings.
  writeFileSync(join(folder, name), `${entry}Hidden=true\n`);
  expect(isOn()).toBe(false);
  // Switching on writes the whole entry anew, which drops the `Hidden=true` line.
  app.setLoginItemSettings({ openAtLogin: true });
  expect(isOn()).toBe(true);
  app.setLoginItemSettings({ openAtLogin: false });
  expect([isOn(), readdirSync(folder)]).toEqual([false, []]);
});

test.runIf(process.platform === 'linux')('a folder may have any name', () => {
  // The argument holds each character that `quote` escapes, besides blanks and a backslash right
  // before the closing quote.
  const command = ['/home/a b/$HOME/`id`/50%/"x"/\\', '--user-data-dir=/c d'];
  const [, line = ''] = /^Exec=(.*)$/m.exec(entryFor(command)) ?? [];
  // The values' own escapes come off first, then a shell's rules hold.
  const shown = line.replaceAll('\\\\', '\\').replaceAll('%%', '%');
  // `printf` repeats its format for each argument, so every argument gets a line of its own and a
  // wrong split would show.
  const output = execFileSync('sh', ['-c', `printf '%s\\n' ${shown}`], { encoding: 'utf8' });
  expect(output.trimEnd().split('\n')).toEqual(command);
});
