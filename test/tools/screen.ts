import { type ChildProcess, spawn, spawnSync } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Readable } from 'node:stream';
import { installPackages, mayInstall } from '../../scripts/packages';
import { removeFolder } from './remove-folder';

/** A screen in memory, a system's windows, and a hand at the keyboard and the mouse. */
const PROGRAMS = {
  Xvfb: 'xvfb',
  openbox: 'openbox',
  xdotool: 'xdotool',
  xclip: 'xclip',
  xprop: 'x11-utils',
};

const missing = () =>
  Object.entries(PROGRAMS)
    .filter(([program]) => spawnSync('which', [program]).status !== 0)
    .map(([, name]) => name);

function findReason(): string | undefined {
  if (process.platform !== 'linux') return 'a screen of its own is known on Linux alone';
  if (missing().length && mayInstall()) installPackages(missing());
  return missing().length ? `install ${missing().join(', ')} for it` : undefined;
}

/** Why the tests on a screen can't run here, if they can't. */
export const noScreen = findReason();

export interface Screen {
  /** What programs find it by. */
  display: string;
  /** Runs xdotool, which finds windows, types and clicks; its answer is empty when it finds nothing. */
  hand(...args: string[]): string;
  /** The colour that shows there, as "rrggbb". */
  colourAt(x: number, y: number): string;
  close(): Promise<void>;
}

export async function openScreen(width = 1280, height = 800): Promise<Screen> {
  const folder = mkdtempSync(join(tmpdir(), 'pellin-screen-'));
  const size = `${width}x${height}x24`;
  // The X server finds a free display number by itself, tells it, and keeps its picture in a file.
  const args = ['-displayfd', '3', '-screen', '0', size, '-fbdir', folder, '-nolisten', 'tcp'];
  const server = spawn('Xvfb', args, { stdio: ['ignore', 'ignore', 'ignore', 'pipe'] });
  const [number] = await once(server.stdio[3] as Readable, 'data');
  const display = `:${String(number).trim()}`;
  const env = { ...process.env, DISPLAY: display };
  const manager: ChildProcess = spawn('openbox', [], { stdio: 'ignore', env });

  return {
    display,
    hand: (...steps) => spawnSync('xdotool', steps, { env, encoding: 'utf8' }).stdout.trim(),
    colourAt(x, y) {
      const picture = readFileSync(join(folder, 'Xvfb_screen0'));
      // The file's head tells its own length, the bytes of a line, and the length of the colour table.
      const [head, line, colours] = [0, 48, 76].map((at) => picture.readUInt32BE(at)) as [
        number,
        number,
        number,
      ];
      const pixel = picture.readUInt32LE(head + colours * 12 + y * line + x * 4) & 0xffffff;
      return pixel.toString(16).padStart(6, '0');
    },
    async close() {
      manager.kill();
      server.kill();
      await removeFolder(folder);
    },
  };
}
