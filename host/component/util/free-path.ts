import { existsSync } from 'node:fs';
import { join, parse } from 'node:path';

/** Adds "(1)", "(2)" and so on to the base name until nothing of that name exists. */
export function verifyFilePath(path: string): string {
  const { dir, name, ext } = parse(path);
  let free = path;
  for (let count = 1; existsSync(free); count += 1) free = join(dir, `${name}(${count})${ext}`);
  return free;
}

/** The last part of a name that may come with folders, of either system. */
export function bareName(name: string): string {
  return name.split(/[\\/]/).pop() ?? '';
}
