import { createHash } from 'node:crypto';
import { promiseClass } from 'relvo/promise-class';
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest';
import { SAMPLE } from '../../../../server/index';
import { startTestServer, type TestServer } from '../../../../server/testing';
import type { Fields } from '../api/endpoints';
import Tamsel from '../entry/util';
import { uploader } from './uploader';

const MB = 1_000_000;

/** A file whose parts all differ. */
const fileOf = (size: number, name = 'film.MP4', type = 'video/mp4') =>
  new File([Uint8Array.from({ length: size }, (_, at) => at >> 8)], name, { type });

let progress: number[];
let results: Fields[];
const watch = [
  (share: number) => void progress.push(Math.round(share * 100)),
  (answer: Fields) => void results.push(answer),
] as const;
const answered = () => vi.waitFor(() => expect(results).toHaveLength(1));

beforeEach(() => {
  progress = [];
  results = [];
  vi.spyOn(console, 'error').mockImplementation(() => {});
});

/** A server that answers in turn, and what it was sent: the parts, with "+" behind what began anew. */
function answering(...answers: (Fields | Promise<Fields> | Error)[]): string[] {
  const parts: string[] = [];
  const ajax = async (key: string, { partition, reset, fid, file }: Fields) => {
    expect(key).toBe('fileServer.file.upload');
    const size = file instanceof File ? file.size : '';
    parts.push(`${partition} ${size} ${fid ?? '-'}${reset ? '+' : ''}`);
    const answer = answers[parts.length - 1] ?? { err_code: '0' };
    if (answer instanceof Error) throw answer;
    return answer;
  };
  vi.stubGlobal('Tamsel', { ajax });
  return parts;
}

const more = { err_code: '0', status: '2', fid: 'f' };
const whole = { err_code: '0', status: '1', fid: 'f' };

test.each<[string, size: number, isReset: boolean, Fields[], string[], number[], result: Fields]>([
  [
    'part after part',
    2.5 * MB,
    false,
    [more, more, whole],
    [
      'bytes=0-1000000 1000000 -',
      'bytes=1000000-2000000 1000000 f',
      'bytes=2000000-2500000 500000 f',
    ],
    [0, 33, 67, 100],
    whole,
  ],
  [
    'only what the server doesn’t hold',
    4 * MB,
    false,
    [{ ...more, size: '2500000' }, more, whole],
    [
      'bytes=0-1000000 1000000 -',
      'bytes=2500000-3000000 500000 f',
      'bytes=3000000-4000000 1000000 f',
    ],
    [0, 25, 50, 75, 100],
    whole,
  ],
  [
    'nothing more of a known file',
    2 * MB,
    false,
    [whole],
    ['bytes=0-1000000 1000000 -'],
    [0, 100],
    whole,
  ],
  [
    'all anew when that is wanted',
    1.5 * MB,
    true,
    [{ ...whole, size: '1500000' }, { ...more, fid: 'g' }, whole],
    ['bytes=0-1000000 1000000 -', 'bytes=0-1000000 1000000 f+', 'bytes=1000000-1500000 500000 g'],
    [0, 50, 100],
    whole,
  ],
  ['an empty file', 0, false, [more], ['bytes=0-0 0 -'], [0], more],
  [
    'no more once the server refuses',
    2 * MB,
    false,
    [{ err_code: '10001011' }],
    ['bytes=0-1000000 1000000 -'],
    [0],
    { err_code: '10001011' },
  ],
])('sends %s', async (_, size, isReset, answers, parts, shares, result) => {
  const sent = answering(...answers);
  uploader(fileOf(size), ...watch, 0, isReset);
  await answered();
  expect(sent).toEqual(parts);
  expect(progress).toEqual(shares);
  expect(results).toEqual([result]);
});

test('a file or an answer that can’t be read ends in a failure', async () => {
  answering(new SyntaxError('no JSON'));
  uploader(fileOf(1), ...watch);
  await answered();
  const file = fileOf(1);
  file.slice = () => {
    throw new Error('The disk has gone');
  };
  uploader(file, ...watch);
  await vi.waitFor(() => expect(results).toMatchObject([{ err_code: '-1' }, { err_code: '-1' }]));
});

test('a page that shows its progress badly gets its answer all the same', async () => {
  answering(more, whole);
  const broken = () => {
    throw new Error('a mistake of the page');
  };
  uploader(fileOf(2 * MB), broken, watch[1]);
  await answered();
  expect(results).toEqual([whole]);
});

test('pauses before the next part, and a cancelled upload ends without a result', async () => {
  const answer = promiseClass<Fields>();
  const sent = answering(more, answer.promise);
  const upload = uploader(fileOf(3 * MB), ...watch);
  upload.stop();
  await vi.waitFor(() => expect(progress).toEqual([0]));
  expect(sent).toEqual([]);
  upload.goOn();
  await vi.waitFor(() => expect(sent).toHaveLength(2));
  upload.stop();
  upload.reset();
  answer.resolve(more);
  await vi.waitFor(() => expect(progress).toEqual([0, 33, 67, 0]));
  expect(sent).toHaveLength(2);
  expect(results).toEqual([]);
});

let server: TestServer;
beforeAll(async () => {
  server = await startTestServer();
});
afterAll(() => server.close());

test('survives a broken link: begun again, it brings the rest, and everybody gets one answer', async () => {
  const { token } = await server.login(SAMPLE.account);
  vi.stubGlobal('Tamsel', Tamsel);
  vi.stubGlobal('System', {
    config() {},
    import: async () => (await import('../entry/fileServer')).default,
  });
  Tamsel.setUrl(server.address);
  Tamsel.setData({ access_token: token });
  const file = fileOf(3.5 * MB);
  server.pass('file/upload', 2);
  server.lose('file/upload', 'request');
  const upload = uploader(file, ...watch, 0, false, { filename: file.name });
  await answered();
  expect(results).toMatchObject([{ err_code: '-3' }]);

  // Whoever presses twice gets one upload.
  upload.reLoad();
  upload.reLoad();
  await vi.waitFor(() => expect(results).toHaveLength(2));
  expect(results[1]).toMatchObject({ err_code: '0', status: '1' });
  const response = await fetch(String(results[1]?.url));
  const received = createHash('md5').update(new Uint8Array(await response.arrayBuffer()));
  const original = createHash('md5').update(new Uint8Array(await file.arrayBuffer()));
  expect(received.digest('hex')).toBe(original.digest('hex'));
  const parts = server.received('file/upload').map(({ data }) => String(data.partition));
  expect(parts.filter((part) => part === 'bytes=1000000-2000000')).toHaveLength(1);
  expect(results).toHaveLength(2);
});
