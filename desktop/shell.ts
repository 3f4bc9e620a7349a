import { spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { existsSync } from 'node:fs';
import { cp, mkdir, rename, rm, writeFile } from 'node:fs/promises';
import { homedir } from 'node:os';
import { basename, dirname, extname, isAbsolute, join, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';

type Members = Pick<
  Electron.Shell,
  'openExternal' | 'openPath' | 'showItemInFolder' | 'trashItem' | 'beep'
>;

export interface ShellCall {
  action: 'openExternal' | 'openPath' | 'showItemInFolder';
  target: string;
}

const OPENERS: Partial<Record<NodeJS.Platform, [string, ...string[]]>> = {
  darwin: ['open'],
  win32: ['rundll32', 'url.dll,FileProtocolHandler'],
};

/** Answers the failure's text, or nothing. */
function run(program: string, args: string[]): Promise<string> {
  return new Promise((done) => {
    const child = spawn(program, args, { stdio: 'ignore', detached: true });
    child.on('error', (error) => done(error.message));
    child.on('exit', (code) => done(code === 0 ? '' : `${program} ended with code ${code}`));
  });
}

/** How file managers of Linux are asked to open a folder with a file marked in it. Not all of them listen. */
const SHOW_ITEMS = [
  '--session',
  '--print-reply',
  '--dest=org.freedesktop.FileManager1',
  '/org/freedesktop/FileManager1',
  'org.freedesktop.FileManager1.ShowItems',
];

async function mark(path: string): Promise<boolean> {
  if (process.platform !== 'linux') return false;
  // A comma would begin the next file.
  const file = pathToFileURL(path).href.replaceAll(',', '%2C');
  return !(await run('dbus-send', [...SHOW_ITEMS, `array:string:${file}`, 'string:']));
}

/** Hands an address or a path to the system's own opener, never through a command line. */
async function openBySystem({ action, target }: ShellCall): Promise<string> {
  const isFile = action === 'showItemInFolder';
  if (isFile && (await mark(target))) return '';
  const [program, ...args] = OPENERS[process.platform] ?? ['xdg-open'];
  return run(program, [...args, isFile ? dirname(target) : target]);
}

let open: (call: ShellCall) => Promise<string> = openBySystem;

/** Says who opens things in place of the system; the answer is the failure's text, or nothing. */
export function openThingsBy(opener: typeof open): void {
  open = opener;
}

const trashFolder = () =>
  join(process.env.XDG_DATA_HOME || join(homedir(), '.local', 'share'), 'Trash');

/** The desktops note the user's own time, without a zone. */
const localTime = () => new Date().toLocaleString('sv').replace(' ', 'T');

async function move(from: string, to: string): Promise<void> {
  try {
    await rename(from, to);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code !== 'EXDEV') throw error;
    await cp(from, to, { recursive: true });
    await rm(from, { recursive: true });
  }
}

export const shell: Members = {
  async openExternal(url) {
    const failure = await open({ action: 'openExternal', target: url });
    if (failure) throw new Error(failure);
  },

  openPath: (path) => open({ action: 'openPath', target: path }),

  showItemInFolder(path) {
    open({ action: 'showItemInFolder', target: resolve(path) });
  },

  /** Moves to the trash as the desktops of Linux keep it, with the note that lets it be restored. */
  async trashItem(path) {
    const from = resolve(path);
    // An empty path would come to mean the folder that we run in.
    if (!isAbsolute(path) || !existsSync(from))
      throw new Error(`Failed to move "${path}" to trash`);
    const [files, info] = ['files', 'info'].map((name) => join(trashFolder(), name)) as [
      string,
      string,
    ];
    await Promise.all([files, info].map((folder) => mkdir(folder, { recursive: true })));
    const own = basename(from);
    // The note's name is longer by its ending, and file systems allow 255 bytes.
    const isFree = Buffer.byteLength(own) < 240 && !existsSync(join(files, own));
    const name = isFree ? own : randomUUID() + extname(own).slice(0, 10);
    const note = `[Trash Info]\nPath=${pathToFileURL(from).pathname}\nDeletionDate=${localTime()}\n`;
    await writeFile(join(info, `${name}.trashinfo`), note);
    await move(from, join(files, name));
  },

  beep() {},
};
