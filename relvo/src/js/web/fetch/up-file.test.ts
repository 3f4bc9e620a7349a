import { createHash } from 'node:crypto';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import type { Rec } from '../../types';
import { File as FileFacade } from '../api/file';
import { geData } from '../data-handle/main';
import { type Progress, type UploadFile, upFile } from './up-file';

/** What the server was sent, and what it says to each part. */
let sent: Rec[];
let answers: (Rec | Promise<Rec>)[];

beforeEach(() => {
  geData.addrConf = { web_client: ['http://x'] };
  sent = [];
  answers = [];
  vi.stubGlobal('fetch', async (_: string, { body }: { body: FormData }) => {
    sent.push(Object.fromEntries(body));
    return Response.json(await (answers.shift() ?? { err_code: '0', status: '1', fid: 'f' }));
  });
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.useRealTimers();
});

const fileOf = (parts: number, name = 'a.b.txt', type = 'text/plain'): UploadFile =>
  new File([new Uint8Array(Math.round(parts * 1e6)).fill(7)], name, { type });

const more = (parts: number): Rec => ({ err_code: '0', status: '2', fid: 'f', size: parts * 1e6 });
const ranges = () => sent.map(({ partition }) => partition);

it('sends a file in parts that all name the whole', async () => {
  const file = fileOf(2.5);
  const reports: Progress[] = [];
  answers = [more(1), more(2)];
  const result = await upFile({ file, extra: 1 }, (report) => reports.push(report));

  const md5 = createHash('md5').update(Buffer.alloc(2.5e6, 7)).digest('hex');
  expect(result).toEqual({ err_code: '0', status: '1', fid: 'f', md5, type: 'file' });
  const whole = { extra: '1', md5, size: '2500000', filename: 'a.b.txt', ext: 'txt', type: 'file' };
  const trans_id = sent[0]?.trans_id;
  expect(sent).toMatchObject([
    { ...whole, fid: '', partition: 'bytes=0-1000000', file: { name: 'blob', size: 1e6 } },
    { ...whole, fid: 'f', partition: 'bytes=1000000-2000000', trans_id },
    { ...whole, fid: 'f', partition: 'bytes=2000000-2500000', trans_id, file: { size: 5e5 } },
  ]);
  expect(reports.map(({ progress, readProgress }) => [progress, readProgress])).toEqual([
    [0, 0],
    [0, 0.4],
    [0, 0.8],
    [1 / 3, 1],
    [2 / 3, 1],
    [1, 1],
  ]);
});

it.each<[string, number, Partial<UploadFile>, string[]]>([
  ['nothing', 0, {}, ['bytes=0-0']],
  ['one full part', 1, {}, ['bytes=0-1000000']],
  ['one byte more', 1.000001, {}, ['bytes=0-1000000', 'bytes=1000000-1000001']],
  ['a file that must not be cut', 5, { slice_forbid: true }, ['bytes=0-5000000']],
])('cuts %s', async (_, parts, flags, expected) => {
  answers = expected.slice(1).map((_part, index) => more(index + 1));
  const result = await upFile({ file: Object.assign(fileOf(parts), flags) });
  expect([result.status, ranges()]).toEqual(['1', expected]);
  if (flags.slice_forbid) expect(sent[0]?.file).toMatchObject({ name: 'a.b.txt' });
});

it('leaves out what the server holds, but never the rest of a part', async () => {
  answers = [more(3), more(4)];
  await upFile({ file: fileOf(5) });
  answers = [more(2.5), more(3)];
  await upFile({ file: fileOf(4) });
  const [first, fourth] = ['bytes=0-1000000', 'bytes=3000000-4000000'];
  const last = 'bytes=4000000-5000000';
  expect(ranges()).toEqual([first, fourth, last, first, 'bytes=2000000-3000000', fourth]);
});

it('names a screenshot by its time', async () => {
  await upFile({ file: Object.assign(fileOf(0, 'image.png', 'image/png'), { _byClipItem: true }) });
  await upFile({ file: fileOf(0, 'report', '') });
  expect(sent).toMatchObject([
    { filename: expect.stringMatching(/^截图_\d{8}_\d{6}_\d{3}\.png$/), ext: 'png', type: 'image' },
    { filename: 'report', ext: 'report', type: 'file' },
  ]);
});

describe('an upload that does not go through', () => {
  it('gives the answer that refused a part', async () => {
    answers = [more(1), { err_code: '10001011', err_msg: 'too big' }];
    expect(await upFile({ file: fileOf(3) })).toEqual({ err_code: '10001011', err_msg: 'too big' });
    expect(sent).toHaveLength(2);
  });

  it('can be paused, resumed and given up', async () => {
    const upload = upFile({ file: fileOf(3) });
    answers = [more(1), more(2)];
    upload.stop();
    await new Promise((done) => setTimeout(done, 50));
    expect(sent).toHaveLength(0);
    upload.start();
    expect(await upload).toMatchObject({ status: '1' });

    const { GoUpFile } = new FileFacade({ socket: {} as never });
    answers = [new Promise(() => {})];
    const given = GoUpFile({ file: fileOf(2), onProgress: () => {} });
    await vi.waitFor(() => expect(sent).toHaveLength(4));
    given.abort();
    expect(await given).toEqual({ res: { err_code: '-9', err_msg: '文件上传失败' } });
  });

  it('ends by itself after half a minute without progress', async () => {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
    vi.spyOn(console, 'error').mockImplementation(() => {});
    answers = [more(1)];
    const uploads = [upFile({ file: fileOf(1) }), upFile({ file: undefined as never })];
    while (sent.length === 0) await new Promise(setImmediate);
    for (let turn = 0; turn < 20; turn += 1) await new Promise(setImmediate);
    vi.advanceTimersByTime(30_000);
    const aborted = { res: { err_code: '-9', err_msg: '主动中止' } };
    expect(await Promise.all(uploads)).toEqual([aborted, aborted]);
  });
});

describe('uploads side by side', () => {
  const SPEED = 100_000;

  /** All parts share a line that takes so many bytes in a second. */
  function laySlowLine(): void {
    vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'performance'] });
    const parts = new Set<{ left: number; arrive: () => void }>();
    vi.stubGlobal(
      'fetch',
      (_: string, { body, signal }: { body: FormData; signal: AbortSignal }) => {
        const { file, partition, size } = Object.fromEntries(body);
        const stored = /\d+$/.exec(String(partition))?.[0];
        const answer = {
          err_code: '0',
          status: stored === size ? '1' : '2',
          fid: 'f',
          size: stored,
        };
        return new Promise((resolve, reject) => {
          const arrive = () => resolve(Response.json(answer));
          const part = { left: typeof file === 'object' ? file.size : 0, arrive };
          parts.add(part);
          signal.addEventListener('abort', () => {
            parts.delete(part);
            reject(signal.reason);
          });
        });
      },
    );
    setInterval(() => {
      const share = SPEED / parts.size;
      for (const part of parts) {
        part.left -= share;
        if (part.left <= 0 && parts.delete(part)) part.arrive();
      }
    }, 1000);
  }

  const settle = async () => {
    for (let turn = 0; turn < 20; turn += 1) await new Promise(setImmediate);
  };

  /** After how many seconds each upload was there; nothing where it wasn't. */
  async function watch(uploads: Promise<Rec>[], seconds: number): Promise<(number | undefined)[]> {
    const ends: (number | undefined)[] = uploads.map(() => undefined);
    let now = 0;
    for (const [at, upload] of uploads.entries()) {
      void upload.then(({ status }) => {
        if (status) ends[at] = now;
      });
    }
    for (; now < seconds; now += 1) {
      await settle();
      vi.advanceTimersByTime(1000);
    }
    await settle();
    return ends;
  }

  const upload = (parts: number, flags = {}) =>
    upFile({ file: Object.assign(fileOf(parts), flags) });

  it.each([
    ['six files', [1, 1, 1, 1, 1, 1]],
    ['a picture beside films', [3, 3, 0.1]],
    ['ten pictures', Array.from({ length: 10 }, () => 0.3)],
  ])('all get through a slow line, and each moves on (%s)', async (_, sizes) => {
    laySlowLine();
    const total = sizes.reduce((sum, size) => sum + size, 0) * 10;
    const ends = await watch(
      sizes.map((size) => upload(size)),
      total + 10,
    );
    expect(ends).not.toContain(undefined);
    // Nobody waits for more than a part of each of the others.
    expect(ends.at(-1)).toBeLessThanOrEqual(10 * sizes.length + 1);
  });

  it('a file in one piece has the line for itself', async () => {
    laySlowLine();
    const uploads = [upload(2.5, { slice_forbid: true }), upload(1), upload(1)];
    expect(await watch(uploads, 60)).not.toContain(undefined);
  });

  it('who is paused or given up lets the others go', async () => {
    laySlowLine();
    const [first, paused, last] = [upload(1), upload(1), upload(1)];
    await settle();
    paused.stop();
    first.abort();
    expect(await watch([first, paused, last], 12)).toEqual([
      undefined,
      undefined,
      expect.any(Number),
    ]);
    paused.start();
    expect(await watch([paused], 12)).toEqual([expect.any(Number)]);
  });
});
