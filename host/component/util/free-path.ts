import { join, parse } from 'node:path';
import { system } from '../../system';

/** What file systems take, in bytes: 85 Chinese characters. */
const LONGEST_NAME = 255;
/** Longer ones are no endings but names with a dot in them. */
const LONGEST_END = 32;

/** Puts an addition before the ending, and cuts the name down to what file systems take. */
export function fitName(fullName: string, addition = ''): string {
  const { name, ext } = parse(fullName);
  const hasEnd = Buffer.byteLength(ext) <= LONGEST_END;
  const end = addition + (hasEnd ? ext : '');
  let kept = '';
  for (const letter of hasEnd ? name : fullName) {
    if (Buffer.byteLength(kept + letter + end) > LONGEST_NAME) break;
    kept += letter;
  }
  return kept + end;
}

/** Adds "(1)", "(2)" and so on to the base name until nothing has that name. */
export function verifyFilePath(path: string, isTaken: (path: string) => boolean): string {
  const { dir, base } = parse(path);
  let free = path;
  for (let count = 1; isTaken(free); count += 1) free = join(dir, fitName(base, `(${count})`));
  return free;
}

/** The last part of a name that may come with folders, from any system and of any length. */
export function bareName(name: string): string {
  const last = name.split(/[\\/]/).pop() ?? '';
  if (/^\.{0,2}$/.test(last)) return 'download';
  // Windows refuses these signs, and what follows a colon would be hidden in another file.
  return fitName(system.isWindows ? last.replace(/[<>:"|?*]/g, '_') : last);
}
