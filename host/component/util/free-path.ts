import { join, parse } from 'node:path';
import { system } from '../../system';

/** Adds "(1)", "(2)" and so on to the base name until nothing has that name. */
export function verifyFilePath(path: string, isTaken: (path: string) => boolean): string {
  const { dir, name, ext } = parse(path);
  let free = path;
  for (let count = 1; isTaken(free); count += 1) free = join(dir, `${name}(${count})${ext}`);
  return free;
}

/** The last part of a name that may come with folders, and from any system. */
export function bareName(name: string): string {
  const last = name.split(/[\\/]/).pop() ?? '';
  if (/^\.{0,2}$/.test(last)) return 'download';
  // Windows refuses these signs, and what follows a colon would be hidden in another file.
  return system.isWindows ? last.replace(/[<>:"|?*]/g, '_') : last;
}
