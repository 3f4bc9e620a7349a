import { join, parse } from 'node:path';
import { straight } from '../../../words/direction';
import { system } from '../../system';

/** What file systems take, in bytes: 85 Chinese characters. */
const LONGEST_NAME = 255;
/**
 * In bytes. If the part behind the last dot is longer, it is no file ending but part of the name.
 */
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

/** Whatever is written to such a name on Windows goes to a device, also with an ending. */
const DEVICE = /^(?:con|prn|aux|nul|com\d|lpt\d)(?:\.|$)/i;

function forWindows(name: string): string {
  // Windows refuses these signs in names, and what follows a colon would be hidden in another file.
  const allowed = name.replace(/[<>:"|?*\p{Cc}]/gu, '_');
  // Windows drops dots and spaces at the end of a name, and the file wouldn't be found under the
  // name that we keep.
  const kept = allowed.replace(/[. ]+$/, '');
  return DEVICE.test(kept) ? `_${kept}` : kept;
}

/** The last part of a name that may come with folders, from any system and of any length. */
export function bareName(name: string): string {
  // Invisible signs that change the writing direction could make a program's name look like that of
  // a text.
  const last = straight(name.split(/[\\/]/).pop() ?? '');
  const bare = system.isWindows ? forWindows(last) : last;
  return /^\.{0,2}$/.test(bare) ? 'download' : fitName(bare);
}
