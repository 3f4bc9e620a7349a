import { closeSync, openSync, readSync, rmSync, statSync } from 'node:fs';

const PAGE = /^\s*<(!doctype html|html|head|script|meta)\b/i;
const BEGINNING = 200;

function beginningOf(path: string): string {
  const file = openSync(path, 'r');
  try {
    const bytes = Buffer.alloc(BEGINNING);
    return bytes.toString('utf8', 0, readSync(file, bytes));
  } finally {
    closeSync(file);
  }
}

/**
 * Deletes a web page, such as a network's login, that has come in place of a file of that name and size.
 * Answers whether it was one.
 */
export function removeStrayPage(path: string, name: string, size: number): boolean {
  if (!size || /\.x?html?$/i.test(name)) return false;
  try {
    if (statSync(path).size === size || !PAGE.test(beginningOf(path))) return false;
    rmSync(path);
    return true;
  } catch {
    // The file can't be read. Whoever opens it will be told.
    return false;
  }
}
