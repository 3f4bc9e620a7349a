import { randomBytes } from 'node:crypto';
import { createWriteStream, mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import type { CDPSession, Page } from 'playwright-core';
import type { Bench, Figure } from '../../../../../scripts/bench';
import { buildAll } from '../../../../../scripts/build';
import { startServer } from '../../../../../server/index';
import { logIn, startClient } from '../../../../../test/tools/login-screen';

const ROUNDS = 3;

/**
 * The server takes parts of 1 MB, one after the other, and wants the digest of the whole before the first. In a bare page
 * the parts alone take 1.7 times as long as the plain request, and reading the file 0.7 times.
 */
const MOST = 2.8;
/**
 * The wire itself allows 1.4: the server takes parts of 1 MB, one after the other. At 100 Mbit/s each goes out in
 * 80 ms, and then 30 ms pass before the next.
 */
const MOST_AT_100_MBIT = 1.5;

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

async function choose(devtools: CDPSession, path: string): Promise<void> {
  const { root } = await devtools.send('DOM.getDocument');
  const input = { nodeId: root.nodeId, selector: '#film' };
  const { nodeId } = await devtools.send('DOM.querySelector', input);
  await devtools.send('DOM.setFileInputFiles', { files: [path], nodeId });
}

async function compare(
  page: Page,
  devtools: CDPSession,
  megabytes: number,
): Promise<Pick<Figure, 'measured' | 'yardstick'>> {
  const folder = mkdtempSync(join(tmpdir(), 'upload-'));
  const path = join(folder, 'film.mp4');
  const blocks = Array.from({ length: megabytes }, () => randomBytes(1e6));
  await pipeline(Readable.from(blocks), createWriteStream(path));
  await choose(devtools, path);
  const uploads: number[] = [];
  const plain: number[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    uploads.push(await page.evaluate<number>(UPLOAD));
    plain.push(await page.evaluate<number>(PLAIN_REQUEST));
  }
  rmSync(folder, { recursive: true });
  return { measured: Math.min(...uploads) / 1000, yardstick: Math.min(...plain) / 1000 };
}

async function measure(page: Page): Promise<Figure[]> {
  await page.evaluate(PREPARE);
  const devtools = await page.context().newCDPSession(page);
  const free = await compare(page, devtools, 200);
  const speed = 100e6 / 8;
  await devtools.send('Network.emulateNetworkConditions', {
    offline: false,
    latency: 30,
    uploadThroughput: speed,
    downloadThroughput: speed,
  });
  const limited = await compare(page, devtools, 50);
  const beside = 'with its digest, beside one plain request';
  return [
    { name: `upload of 200 MB ${beside}`, ...free, unit: 's', atMost: MOST },
    {
      name: `upload of 50 MB at 100 Mbit/s and 30 ms ${beside}; the wire allows 1.4`,
      ...limited,
      unit: 's',
      atMost: MOST_AT_100_MBIT,
    },
  ];
}

/** In the program itself: its host may hold up what a page sends. */
const bench: Bench = async () => {
  const server = await startServer({ keepRequests: false });
  Object.assign(process.env, { PELLIN_SERVER: server.address, PELLIN_LOGIN_VIEW: 'password' });
  await buildAll();
  const { client, page } = await startClient(server);
  try {
    await logIn(page);
    return await measure(page);
  } finally {
    await client.close();
    await server.close();
  }
};

export default bench;
