/*
 * Runs askSystem against shell scripts named zenity and kdialog, which a temporary folder at the
 * front of PATH puts before installed ones. The scripts echo their arguments or exit with a set
 * code, so the tests see both the command line and how an exit code decides the result. The last
 * test checks filtersFor and starts no program.
 */
import { chmodSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { beforeEach, expect, test, vi } from 'vitest';
import { filtersFor } from './accepted';
import { readWish } from './chooser';
import { askSystem } from './system-chooser';

const folder = mkdtempSync(join(tmpdir(), 'pellin-chooser-'));

/** Puts programs in the way of the system's own, which may or may not be there. */
function install(programs: Record<'zenity' | 'kdialog', string>): void {
  for (const [name, script] of Object.entries(programs)) {
    writeFileSync(join(folder, name), `#!/bin/sh\n${script}\n`);
    chmodSync(join(folder, name), 0o755);
  }
}

const save = (defaultPath: string) =>
  readWish({ kind: 'save', options: { title: '另存为', defaultPath } });

beforeEach(() => {
  vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
  vi.stubEnv('XDG_CURRENT_DESKTOP', 'GNOME');
});

/**
 * Prints each argument on its own line and exits with 0, so askSystem returns the program's
 * arguments as if they were chosen places.
 */
const shows = 'printf "%s\\n" "$@"';
const turnedAway = 'exit 1';
/**
 * A code other than 0 and 1 gives undefined, which sends askSystem on to the next program; 1 gives
 * an empty list, which ends the search.
 */
const cannotShow = 'exit 255';

test.runIf(process.platform === 'linux')(
  'files and folders are chosen in the dialogs that the system has',
  async () => {
    install({ zenity: shows, kdialog: shows });
    // The folder "missing" is never created, so the expected path drops it and keeps the file
    // name.
    const place = join(folder, 'missing/图 1.png');
    expect(await askSystem(save(place))).toContain(`--filename=${folder}/图 1.png`);
    const several = readWish({
      kind: 'open',
      options: { defaultPath: folder, properties: ['openDirectory', 'multiSelections'] },
    });
    expect(await askSystem(several)).toEqual(
      expect.arrayContaining([`--filename=${folder}/`, '--directory', '--multiple']),
    );
    vi.stubEnv('XDG_CURRENT_DESKTOP', 'KDE');
    // For a folder kdialog gets no filters, so the flag and the path come last.
    expect((await askSystem(several))?.slice(-2)).toEqual(['--getexistingdirectory', folder]);
  },
);

test.runIf(process.platform === 'linux')(
  'who turns away has chosen nothing, and a program that shows nothing leaves it to the next',
  async () => {
    install({ zenity: turnedAway, kdialog: shows });
    expect(await askSystem(save('a.png'))).toEqual([]);
    install({ zenity: cannotShow, kdialog: shows });
    expect(await askSystem(save('a.png'))).toContain('--getsavefilename');
    install({ zenity: cannotShow, kdialog: cannotShow });
    expect(await askSystem(save('a.png'))).toBeUndefined();
  },
);

test('a field’s list of what it accepts becomes endings, beside all files', () => {
  const endings = (accept: string) => filtersFor(accept).map(({ extensions }) => extensions);
  expect(endings('.PDF, application/zip')).toEqual([['pdf', 'PDF', 'zip', 'ZIP'], ['*']]);
  expect(endings('image/*')[0]).toEqual(expect.arrayContaining(['jpg', 'JPG', 'png', 'webp']));
  for (const anything of ['', '*/*', 'application/of-nobody'])
    expect(endings(anything)).toEqual([]);
});
