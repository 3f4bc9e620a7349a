import { spawn } from 'node:child_process';
import { join } from 'node:path';
import type { Wish } from './chooser';

const SEPARATOR = '\n';

const patterns = ({ extensions }: Electron.FileFilter) =>
  extensions.map((end) => (end === '*' ? '*' : `*.${end}`)).join(' ');

/** The programs through which the desktops of Linux lend their own dialogs. */
const PROGRAMS: Record<string, (wish: Wish) => string[]> = {
  zenity: ({ kind, title, isSeveral, folder, name, filters }) => [
    '--file-selection',
    `--title=${title}`,
    `--filename=${join(folder, name || '/')}`,
    ...(kind === 'folder' ? ['--directory'] : []),
    ...(kind === 'save' ? ['--save', '--confirm-overwrite'] : []),
    ...(isSeveral ? ['--multiple', `--separator=${SEPARATOR}`] : []),
    ...filters.map((filter) => `--file-filter=${filter.name} | ${patterns(filter)}`),
  ],
  kdialog: ({ kind, title, isSeveral, folder, name, filters }) => [
    '--title',
    title,
    ...(isSeveral ? ['--multiple', '--separate-output'] : []),
    { file: '--getopenfilename', folder: '--getexistingdirectory', save: '--getsavefilename' }[
      kind
    ],
    join(folder, name),
    ...(kind === 'folder' || !filters.length
      ? []
      : [filters.map((filter) => `${filter.name} (${patterns(filter)})`).join('\n')]),
  ],
};

const isKde = () => /kde/i.test(process.env.XDG_CURRENT_DESKTOP ?? '');

/** In a locale of bare ASCII the dialogs refuse a Chinese title. */
function environment(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  const isWide = /utf-?8/i.test(LC_ALL || LC_CTYPE || LANG || '');
  return isWide ? process.env : { ...process.env, LC_ALL: 'C.UTF-8' };
}

/** What was chosen; an empty list when the user turned away, nothing when the program shows no dialog. */
function run(program: string, args: string[]): Promise<string[] | undefined> {
  return new Promise((resolve) => {
    const child = spawn(program, args, {
      stdio: ['ignore', 'pipe', 'ignore'],
      env: environment(),
    });
    const end = () => child.kill();
    process.once('exit', end);
    const parts: Buffer[] = [];
    child.stdout.on('data', (part) => parts.push(part));
    child.on('error', () => resolve(undefined));
    child.on('close', (code) => {
      process.off('exit', end);
      const places = Buffer.concat(parts).toString('utf8').split(SEPARATOR).filter(Boolean);
      if (code === 0) resolve(places);
      else resolve(code === 1 ? [] : undefined);
    });
  });
}

/** Asks through the system's own dialog; nothing where there is none. */
export async function askSystem(wish: Wish): Promise<string[] | undefined> {
  if (process.platform !== 'linux') return undefined;
  const programs = isKde() ? ['kdialog', 'zenity'] : ['zenity', 'kdialog'];
  for (const program of programs) {
    const places = await run(program, PROGRAMS[program]?.(wish) ?? []);
    if (places) return places;
  }
  return undefined;
}
