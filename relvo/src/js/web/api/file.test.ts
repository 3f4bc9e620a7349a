import { createHash, randomBytes } from 'node:crypto';
import { type RunningServer, SAMPLE, startServer } from 'server';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { type InitSockets, init } from '../../entry';
import type { Rec } from '../../types';

let server: RunningServer;
let io: InitSockets;

beforeAll(async () => {
  server = await startServer();
  io = init();
  const { account, password } = SAMPLE;
  const ip = server.address;
  const verified = await io.login.GoVerifyAccountsV2({ ip, account, password });
  const [person] = verified.datas as Rec[];
  await io.login.GoLogin({ ip, login_type: '8', auth_key: person?.auth_key });
});
afterAll(async () => {
  io.close();
  await server.close();
});

it('uploads what is missing after the link was cut in the middle of a part', async () => {
  const bytes = randomBytes(4.5e6);
  const file = new File([bytes], 'film.mp4');
  let back = () => {};
  const broken = await io.file.GoUpFile({
    file,
    onProgress: ({ progress }) => {
      if (progress === 0.4) setTimeout(() => (back = server.goOffline()));
    },
  });
  expect(broken.res).toEqual({ err_code: '-3', err_msg: '文件上传失败' });
  back();

  const before = server.received('file/upload').length;
  const stored = await io.file.GoUpFile({ file });
  const parts = server.received('file/upload').slice(before);
  expect(parts.map(({ data }) => data.partition)).toEqual([
    'bytes=0-1000000',
    'bytes=2000000-3000000',
    'bytes=3000000-4000000',
    'bytes=4000000-4500000',
  ]);
  const { url } = await io.file.GoGetFile({ fid: stored.fid });
  const content = await fetch(String(url)).then((answer) => answer.arrayBuffer());
  const digest = createHash('md5').update(new Uint8Array(content)).digest('hex');
  expect([digest, stored.md5]).toEqual([createHash('md5').update(bytes).digest('hex'), digest]);
});

it.each([0.2, 3.5])(
  'brings equal files that are offered together, of %f parts, also when one is given up',
  async (parts) => {
    const bytes = randomBytes(parts * 1e6);
    const offer = () => io.file.GoUpFile({ file: new File([bytes], 'plan.pdf') });
    const givenUp = io.file.GoUpFile({
      file: new File([bytes], 'plan.pdf'),
      onProgress: ({ progress }) => progress > 0 && givenUp.abort(),
    });
    const stored = await Promise.all([offer(), offer(), offer(), offer()]);
    expect(stored.map(({ status }) => status)).toEqual(['1', '1', '1', '1']);
    const content = await fetch(String(stored[3]?.url)).then((answer) => answer.arrayBuffer());
    expect(Buffer.from(content).equals(bytes)).toBe(true);
    expect(await givenUp).toBeTruthy();
  },
);
