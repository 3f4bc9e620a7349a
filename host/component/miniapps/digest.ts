import { createHash } from 'node:crypto';
import { createReadStream } from 'node:fs';
import { pipeline } from 'node:stream/promises';

/** In lowercase hexadecimal digits; of a text its UTF-8. */
export const getMD5 = (content: Uint8Array | string): string =>
  createHash('md5').update(content).digest('hex');

/** Of a whole file, of any size; nothing when there is none. */
export async function getFileMd5(path: string): Promise<string | undefined> {
  const hash = createHash('md5');
  try {
    await pipeline(createReadStream(path), hash);
  } catch (error) {
    if ((error as NodeJS.ErrnoException).code === 'ENOENT') return undefined;
    throw error;
  }
  return hash.digest('hex');
}
