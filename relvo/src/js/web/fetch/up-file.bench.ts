import { spawn } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { createWriteStream, mkdtempSync, openAsBlob, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { Readable } from 'node:stream';
import { pipeline } from 'node:stream/promises';
import { SAMPLE } from 'server';
import SparkMD5 from 'spark-md5';
import type { Bench } from '../../../../../scripts/bench';
import { InitSockets } from '../../entry';
import type { Rec } from '../../types';
import { fetchPost } from './config';
import { onceChunkSize, upFile } from './up-file';

const PARTS = 200;

/** The server in a process of its own, so that its work isn't taken for the client's. */
async function serve(): Promise<{ address: string; stop(): void }> {
  const run = spawn(process.execPath, [...process.execArgv, 'server/main.ts', '--port', '0']);
  run.stderr.pipe(process.stderr);
  for await (const line of createInterface(run.stdout)) {
    const address = /http:\S+/.exec(line)?.[0];
    if (address) return { address, stop: () => run.kill() };
  }
  throw new Error('the server did not start');
}

async function logIn(ip: string): Promise<void> {
  const { login } = new InitSockets();
  const { account, password } = SAMPLE;
  const { datas } = await login.GoVerifyAccountsV2({ ip, account, password });
  const [person] = datas as Rec[];
  await login.GoLogin({ ip, login_type: '8', auth_key: person?.auth_key });
}

async function time(run: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await run();
  return (performance.now() - start) / 1000;
}

async function digest(file: Blob): Promise<void> {
  const md5 = new SparkMD5.ArrayBuffer();
  for (let pos = 0; pos < file.size; pos += onceChunkSize) {
    md5.append(await file.slice(pos, pos + onceChunkSize).arrayBuffer());
  }
  md5.end();
}

const bench: Bench = async () => {
  const server = await serve();
  const folder = mkdtempSync(join(tmpdir(), 'upload-'));
  const path = join(folder, 'film.mp4');
  const blocks = Array.from({ length: PARTS }, () => randomBytes(onceChunkSize));
  await pipeline(Readable.from(blocks), createWriteStream(path));
  blocks.length = 0;
  const file = new File([await openAsBlob(path)], 'film.mp4', { type: 'video/mp4' });
  await logIn(server.address);

  const { rss } = process.memoryUsage();
  let grown = 0;
  const upload = await time(async () => {
    const answer = await upFile({ file }, () => {
      grown = Math.max(grown, process.memoryUsage().rss - rss);
    });
    if (answer.status !== '1') throw new Error(`not uploaded: ${JSON.stringify(answer)}`);
  });
  const digesting = await time(() => digest(file));
  // The server stores and digests this one as well; it refuses it only at the end.
  const whole = { md5: 'none', size: file.size, partition: `bytes=0-${file.size}` };
  const plain = await time(() => fetchPost('file/upload', { ...whole, file }));
  server.stop();
  rmSync(folder, { recursive: true });

  const size = file.size / 1e6;
  return [
    {
      name: `upload of ${size} MB without its digest, beside one plain request`,
      measured: upload - digesting,
      yardstick: plain,
      unit: 's',
      atMost: 2,
    },
    {
      name: 'its digest, beside the whole upload',
      measured: digesting,
      yardstick: upload,
      unit: 's',
    },
    {
      name: 'memory that it took, beside the file',
      measured: grown / 1e6,
      yardstick: size,
      unit: 'MB',
      atMost: 0.3,
    },
  ];
};

export default bench;
