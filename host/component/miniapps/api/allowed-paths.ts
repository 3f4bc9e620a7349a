import { realpathSync } from 'node:fs';
import { dirname, join, resolve, sep } from 'node:path';
import { isInside } from '../folders';
import type { RunningMiniApp } from '../running';
import { badParams } from './handler';

/**
 * Whether a path, after following links, leads into the folder. Throws the system's error if it
 * doesn't exist.
 */
const staysIn = (folder: string, path: string) =>
  (realpathSync(path) + sep).startsWith(realpathSync(folder) + sep);

function absolute(path: unknown): string {
  if (typeof path !== 'string' || !path) throw badParams();
  return resolve(path);
}

/** An app may read its own files, its package's, and those that its user chose for it in this run. */
export function readablePath(wanted: unknown, app: RunningMiniApp): string {
  const path = absolute(wanted);
  if (app.handedPaths.has(path)) return path;
  const home = [app.app_cache_dir, app.pageDir].find((folder) => folder && isInside(folder, path));
  if (!home || !staysIn(home, path)) throw badParams();
  return path;
}

/** Like `readablePath`, but undefined if the app may not read the file. */
export function findReadable(wanted: string, app: RunningMiniApp): string | undefined {
  try {
    return readablePath(wanted, app);
  } catch {
    return undefined;
  }
}

/** The path of a file that the app may write: below its own folder. The file needn't exist yet. */
export function writablePath(wanted: unknown, { app_cache_dir }: RunningMiniApp): string {
  const path = absolute(wanted);
  if (!isInside(app_cache_dir, path) || !staysIn(app_cache_dir, dirname(path))) throw badParams();
  return path;
}

/** Where a file of the package lies that its pages name without its folder. */
export function packagePath(name: string, { pageDir }: RunningMiniApp): string {
  const path = join(pageDir, name);
  if (!pageDir || !isInside(pageDir, path) || !staysIn(pageDir, path)) throw badParams();
  return path;
}
