import { createWriteStream } from 'node:fs';
import { rename, rm } from 'node:fs/promises';
import { pipeline } from 'node:stream/promises';
import { makeTxid } from '../txid';
import type { Headers, ResponseHeaders } from './headers';
import { brokenOff, type Opened, openRequest, upTo } from './request';

/** A server that never ends would fill the disk on which the user's messages are kept. */
const LARGEST_FILE = 4 * 1024 ** 3;

/**
 * Fetches an address into a file. Whatever was there stays until the whole is: another app may be reading
 * it. Fails with a `RequestError`, or with the system's own error when the file can't be written.
 */
export async function downloadAsync(
  url: string,
  headers: Headers,
  path: string,
): Promise<ResponseHeaders> {
  const opened = await openRequest({ url, headers });
  const part = `${path}.${makeTxid()}`;
  try {
    await pipeline(bodyOf(opened), createWriteStream(part));
    await rename(part, path);
  } catch (error) {
    await rm(part, { force: true });
    throw error;
  }
  return opened.headers;
}

/**
 * Reads the body. Its errors are turned into those of the network; all others in a download are the
 * disk's.
 */
async function* bodyOf({ response }: Opened): AsyncGenerator<Buffer> {
  try {
    yield* upTo(LARGEST_FILE, response);
  } catch (error) {
    brokenOff(error);
  }
}
