import type { ServerResponse } from 'node:http';
import { Transform } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { setTimeout as sleep } from 'node:timers/promises';
import { contentOf, type StoredFile } from '../world/files';

/** How a file goes out when a test wants a bad line. */
export interface FilePace {
  bytesPerSecond?: number;
  /** The connection breaks after so many bytes. */
  breakAfter?: number;
}

/** What a browser may show by itself; anything else is only ever saved. */
const SHOWN = /^(image|audio|video)\/|^application\/pdf$/;

function paced({ bytesPerSecond, breakAfter = Number.POSITIVE_INFINITY }: FilePace): Transform {
  let sent = 0;
  return new Transform({
    async transform(chunk: Buffer, _encoding, done) {
      const step = bytesPerSecond ? Math.max(1, Math.floor(bytesPerSecond / 10)) : chunk.length;
      for (let at = 0; at < chunk.length; at += step) {
        const piece = chunk.subarray(at, at + step);
        this.push(piece.subarray(0, breakAfter - sent));
        sent += piece.length;
        if (bytesPerSecond) await sleep((1000 * piece.length) / bytesPerSecond);
        if (sent >= breakAfter) {
          done(new Error('broken off as told'));
          return;
        }
      }
      done();
    },
  });
}

export async function sendStored(
  file: StoredFile,
  response: ServerResponse,
  pace: FilePace | undefined,
): Promise<void> {
  const place = SHOWN.test(file.type) ? 'inline' : 'attachment';
  response.writeHead(200, {
    'Content-Type': file.type || 'application/octet-stream',
    'Content-Length': file.size,
    'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(file.name)}`,
    // Files come from users: a drawing may hold scripts, and none may run as a page of this server.
    ...(file.type.includes('svg') && { 'Content-Security-Policy': "script-src 'none'" }),
    'X-Content-Type-Options': 'nosniff',
    'Cache-Control': 'private, max-age=86400',
  });
  await (pace
    ? pipeline(contentOf(file), paced(pace), response)
    : pipeline(contentOf(file), response));
}
