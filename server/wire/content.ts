/*
 * Serves the files of the built client from disk. `sendContent` turns an address into a file path
 * and leaves the sending to `sendFile`, whose result says whether the request was answered. On
 * `false` the response is still open and the caller must end it.
 */
import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { IncomingMessage, ServerResponse } from 'node:http';
import { extname, join, normalize } from 'node:path';
import { pipeline } from 'node:stream/promises';

const TYPES: Record<string, string> = {
  '.css': 'text/css; charset=utf-8',
  '.gif': 'image/gif',
  '.html': 'text/html; charset=utf-8',
  '.ico': 'image/x-icon',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript; charset=utf-8',
  '.json': 'application/json; charset=utf-8',
  '.map': 'application/json; charset=utf-8',
  '.mp3': 'audio/mpeg',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.ttf': 'font/ttf',
  '.wasm': 'application/wasm',
  '.wav': 'audio/wav',
  '.webp': 'image/webp',
  '.woff2': 'font/woff2',
};

export const typeOf = (name: string) => TYPES[extname(name).toLowerCase()];

/** Address prefix -> folder of the build; the first that fits serves the file. */
const FOLDERS = [
  ['/fed/web-cdn/', 'cdn'],
  ['/assets/', 'assets'],
  ['/apps/', 'apps'],
  ['/', 'dist'],
] as const;

/** The file of the build that an address stands for. */
function locate(path: string, root: string): string | undefined {
  // Normalizing comes before the choice of folder: `/apps/../assets/a.js` becomes `/assets/a.js`
  // and is looked up under `assets`.
  const wanted = normalize(path.endsWith('/') ? `${path}index.html` : path);
  // The order of `FOLDERS` matters: `/` fits the other prefixes' addresses too, so it has to stay
  // last.
  const found = FOLDERS.find(([prefix]) => wanted.startsWith(prefix));
  return found && join(root, found[1], wanted.slice(found[0].length));
}

export async function sendFile(
  file: string,
  type: string | undefined,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  // A missing file and a folder both give `false` rather than an error, before the type and length
  // are set.
  const found = await stat(file).catch(() => undefined);
  if (!found?.isFile()) return false;
  response.setHeader('Content-Type', type ?? 'application/octet-stream');
  response.setHeader('Content-Length', found.size);
  // HEAD gets the same headers, length included, but no bytes.
  if (request.method === 'HEAD') response.end();
  else await pipeline(createReadStream(file), response);
  return true;
}

/** The built page and its content folder, for the client in an ordinary browser. */
export async function sendContent(
  path: string,
  root: string,
  request: IncomingMessage,
  response: ServerResponse,
): Promise<boolean> {
  const file = locate(path, root);
  response.setHeader('Cache-Control', 'no-cache');
  return file !== undefined && sendFile(file, typeOf(file), request, response);
}
