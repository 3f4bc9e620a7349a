import { lstat, mkdir, mkdtemp, readdir, rename, rm } from 'node:fs/promises';
import { join, relative, resolve } from 'node:path';
import { readProgram } from './run-program';

/**
 * Unpacks an archive, unless anything of it could land outside the folder: by its name, or through a
 * link, of its own or left there by another archive.
 */
export async function unzip(zipPath: string, targetPath: string): Promise<void> {
  if (!targetPath) throw new Error('There is no folder to unpack into');
  const zip = resolve(zipPath);
  const target = resolve(targetPath);
  const names = await run(['-Z1', zip]);
  const stray = names.find((name) => /^[\\/]|^\w:|(^|[\\/])\.\.([\\/]|$)/.test(name));
  if (stray) throw new Error(`This entry leads out of the folder: ${stray}`);

  await mkdir(target, { recursive: true });
  const aside = await mkdtemp(join(target, '.unpacking-'));
  try {
    await run(['-o', zip, '-d', aside]);
    await moveAll(aside, target);
  } finally {
    await rm(aside, { recursive: true, force: true });
  }
}

/** Looks at what was unpacked, since a listing doesn't show every link as one. */
async function moveAll(from: string, to: string): Promise<void> {
  const entries = (await readdir(from, { recursive: true, withFileTypes: true })).map((entry) => {
    const path = join(entry.parentPath, entry.name);
    return { entry, path, place: join(to, relative(from, path)) };
  });
  if (entries.some(({ entry }) => entry.isSymbolicLink()))
    throw new Error('The archive holds links');

  const folders = entries.filter(({ entry }) => entry.isDirectory());
  const files = entries.filter(({ entry }) => !entry.isDirectory());
  for (const { place } of folders) {
    const present = await lstat(place).catch(() => undefined);
    if (present?.isSymbolicLink()) throw new Error(`This folder is a link: ${place}`);
  }
  for (const { place } of folders) await mkdir(place, { recursive: true });
  // A link in a file's place is replaced, not followed.
  for (const { path, place } of files) await rename(path, place);
}

/**
 * Without a locale, as when started from a desktop's menu, `unzip` would print escapes instead of
 * Chinese names.
 */
function locale(): NodeJS.ProcessEnv {
  const { LC_ALL, LC_CTYPE, LANG } = process.env;
  return LC_ALL || LC_CTYPE || LANG ? {} : { LC_CTYPE: 'C.UTF-8' };
}

async function run(args: string[]): Promise<string[]> {
  const { code, text } = await readProgram('unzip', args, locale());
  if (code !== 0) throw new Error(text.trim() || `unzip ended with code ${code}`);
  return text.split('\n');
}
