/*
 * Answers an app's request for a file with its content in base64, once the path is allowed and the
 * size fits. Asynchronous reads go through `reading`, while the synchronous one holds up the host
 * until it is done.
 */
import fs from 'node:fs';
import { readFile } from 'node:fs/promises';
import { fields, list } from '../../util/read';
import type { RunningMiniApp } from '../running';
import { readablePath } from './allowed-paths';
import type { Handler, Handlers } from './handler';
import { turns } from './turns';

/** A file is sent to the page as one text, and the host can do nothing else meanwhile. */
const LARGEST_FILE = 100 * 1024 * 1024;

const reading = turns(2);

function fittingPath(wanted: unknown, app: RunningMiniApp): string {
  const path = readablePath(wanted, app);
  if (fs.statSync(path).size > LARGEST_FILE) throw new Error('file too large');
  return path;
}

export const readFileSync: Handler = (data, app) =>
  fs.readFileSync(fittingPath(list(data)[0], app), 'base64');

export const files: Handlers = {
  'biz.file.readFile'(data, app) {
    // Checked before queueing, so a refused file fails at once and takes no turn.
    const path = fittingPath(fields(data).filePath, app);
    return reading(app, async () => ({ data: await readFile(path, 'base64') }));
  },
};
