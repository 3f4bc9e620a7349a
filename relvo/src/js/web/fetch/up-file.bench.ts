import { randomBytes } from 'node:crypto';
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { Page } from 'playwright-core';
import type { Figure } from '../../../../../scripts/bench';
import { clientBench } from '../../../../../test/tools/client-bench';

const ROUNDS = 3;

/**
 * What the wire allows: the server takes parts of 1 MB, one after the other. At 100 Mbit/s each goes out in 80 ms,
 * and then 30 ms pass before the next.
 */
const MOST_AT_100_MBIT = 1.4;

/** In the page: keeps the file, and the fields of the last request that brought a part. */
const PREPARE = `(() => {
  const input = document.body.appendChild(document.createElement('input'));
  input.id = 'film';
  input.type = 'file';
  const { fetch } = window;
  window.fetch = (address, request) => {
    if (request?.body instanceof FormData) window.lastPart = { address, body: request.body };
    return fetch(address, request);
  };
})()`;

/** As a person sends a file. A few bytes before it make it new to the server. */
const UPLOAD = `(async () => {
  const { files: [film] } = document.getElementById('film');
  const file = new File([crypto.randomUUID(), film], film.name, { type: film.type });
  const start = performance.now();
  const answer = await window['varnet-main'].store.action.file.sendFile({ file });
  if (answer.status !== '1') throw new Error('not uploaded: ' + JSON.stringify(answer));
  return performance.now() - start;
})()`;

/** The server stores and digests this one as well; it refuses it only at the end. */
const PLAIN_REQUEST = `(async () => {
  const { files: [film] } = document.getElementById('film');
  const { address, body } = window.lastPart;
  const fields = { md5: crypto.randomUUID(), size: film.size, partition: 'bytes=0-' + film.size };
  for (const [name, value] of Object.entries(fields)) body.set(name, value);
  body.set('file', film);
  const start = performance.now();
  const answer = await (await fetch(address, { method: 'POST', body })).json();
  if (answer.err_code !== '10001016') throw new Error('not stored: ' + JSON.stringify(answer));
  return performance.now() - start;
})()`;

async function compare(
  page: Page,
  megabytes: number,
): Promise<Pick<Figure, 'measured' | 'yardstick'>> {
  const folder = mkdtempSync(join(tmpdir(), 'upload-'));
  const path = join(folder, 'film.mp4');
  const blocks = Array.from({ length: megabytes }, () => randomBytes(1e6));
  await pipeline(Readable.from(blocks), createWriteStream(path));
  await page.setInputFiles('#film', path);
  const uploads: number[] = [];
  const plain: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    uploads.push(await page.evaluate<number>(UPLOAD));
    plain.push(await page.evaluate<number>(PLAIN_REQUEST));
  }
  rmSync(folder, { recursive: true });
  return { measured: Math.min(...uploads) / 1000, yardstick: Math.min(...plain) / 1000 };
}

export default clientBench(async ({ page }) => {
  await page.evaluate(PREPARE);
  const free = await compare(page, 200);
  const devtools = await page.context().newCDPSession(page);
  const speed = 100e6 / 8;
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 30,
    uploadThroughput: speed,
    downloadThroughput: speed,
  });
  const limited = await compare(page, 50);
  const beside = 'with its digest, beside one plain request';
  return [
    { name: `upload of 200 MB ${beside}`, ...free, unit: 's', atMost: 2 },
    {
      name: `upload of 50 MB at 100 Mbit/s and 30 ms ${beside}; the wire allows 1.4`,
      ...limited,
      unit: 's',
      atMost: MOST_AT_100_MBIT,
    },
  ];
});
