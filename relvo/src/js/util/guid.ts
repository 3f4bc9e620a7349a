import { v4 } from 'uuid';

const SIZE = 16;

/** Enough for many ids: each message takes two, and to ask for random bytes takes longer than to write them. */
const random = new Uint8Array(256 * SIZE);
let used = random.length;

const inHex = Array.from({ length: 256 }, (_, byte) =>
  byte.toString(16).padStart(2, '0').toUpperCase(),
);

/** A new request id. */
export function guid(): string {
  if (used === random.length) {
    crypto.getRandomValues(random);
    used = 0;
  }
  const bytes = random.subarray(used, used + SIZE);
  used += SIZE;
  v4({ random: bytes }, bytes);
  let id = '';
  for (const byte of bytes) id += inHex[byte];
  return id;
}
