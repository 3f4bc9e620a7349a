import type { ServerResponse } from 'node:http';
import { Readable, Transform } from 'node:stream';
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

interface Range {
  start: number;
  end: number;
}

/** The bytes that a player or a resumed download asks for; nothing when it wants the whole file. */
function rangeOf(header: string | undefined, size: number): Range | undefined {
  const [, from = '', to = ''] = /^bytes=(\d*)-(\d*)$/.exec(header ?? '') ?? [];
  if (!from && !to) return undefined;
  const start = from ? Number(from) : Math.max(0, size - Number(to));
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1;
  return start <= end ? { start, end } : undefined;
}

async function* cut(content: Readable, { start, end }: Range) {
  let at = 0;
  for await (const chunk of content as AsyncIterable<Buffer>) {
    const piece = chunk.subarray(Math.max(0, start - at), Math.max(0, end + 1 - at));
    if (piece.length > 0) yield piece;
    at += chunk.length;
    if (at > end) return;
  }
}

export async function sendStored(
  file: StoredFile,
  response: ServerResponse,
  pace: FilePace | undefined,
): Promise<void> {
  const place = SHOWN.test(file.type) ? 'inline' : 'attachment';
  const range = rangeOf(response.req.headers.range, file.size);
  response.writeHead(range ? 206 : 200, {
    'Content-Type': file.type || 'application/octet-stream',
    'Accept-Ranges': 'bytes',
    'Content-Length': range ? range.end - range.start + 1 : file.size,
    ...(range && { 'Content-Range': `bytes ${range.start}-${range.end}/${file.size}` }),
    'Content-Disposition': `${place}; filename*=UTF-8''${encodeURIComponent(file.name)}`,
    // Files come from users: a drawing may hold scripts, and none may run as a page of this server.
    ...(file.type.includes('svg') && { 'Content-Security-Policy': "script-src 'none'" }),
    'X-Content-Type-Options': 'nosniff',
    'Cache-Control': 'private, max-age=86400',
  });
  const content = range ? Readable.from(cut(contentOf(file), range)) : contentOf(file);
  await (pace ? pipeline(content, paced(pace), response) : pipeline(content, response));
}
