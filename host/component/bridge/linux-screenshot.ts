import { existsSync, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { clipboard, nativeImage } from 'electron';
import { runProgram } from '../util/run-program';

const CANCELLED = 0;
const TAKEN = 1;
const NOT_STARTED = -1;

/** What desktops bring to draw a frame around a part of the screen, and how it is told where the picture goes. */
const PROGRAMS: Record<string, (file: string) => string[]> = {
  spectacle: (file) => ['--region', '--background', '--nonotify', '--output', file],
  'gnome-screenshot': (file) => ['--area', `--file=${file}`],
  maim: (file) => ['--select', file],
  scrot: (file) => ['--select', file],
};

/** Takes a picture with the first program that is installed, and puts it on the clipboard. */
export async function takeOnLinux(): Promise<number> {
  const folder = mkdtempSync(join(tmpdir(), 'pellin-picture-'));
  const file = join(folder, 'picture.png');
  try {
    for (const [program, toFile] of Object.entries(PROGRAMS)) {
      const isInstalled = await runProgram(program, toFile(file)).then(
        () => true,
        () => false,
      );
      if (!isInstalled) continue;
      if (!existsSync(file)) return CANCELLED;
      clipboard.writeImage(nativeImage.createFromPath(file));
      return TAKEN;
    }
    return NOT_STARTED;
  } finally {
    rmSync(folder, { recursive: true, force: true });
  }
}
