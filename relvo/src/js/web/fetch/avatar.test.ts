import { beforeEach, expect, it, vi } from 'vitest';
import { geData } from '../data-handle/main';
import { getImgUrls } from './avatar';

let asked: string[][];
let known: Record<string, string>;

beforeEach(() => {
  geData.addrConf = { web_client: ['http://x'] };
  asked = [];
  vi.stubGlobal('fetch', async (_: string, { body }: { body: string }) => {
    asked.push(new URLSearchParams(body).getAll('fids[]'));
    return Response.json({ err_code: '0', datas: known });
  });
});

it('asks once for each picture that it found', async () => {
  known = { a: 'url-a', c: 'url-c' };
  const answers = await Promise.all([
    getImgUrls({ fids: ['a', 'b', 'a', ''] }),
    getImgUrls({ fids: ['a', 'c'] }),
    getImgUrls({ fids: [] }),
  ]);
  expect(answers.map(({ datas }) => datas)).toEqual([
    { a: 'url-a', b: '' },
    { a: 'url-a', c: 'url-c' },
    {},
  ]);
  expect(await getImgUrls({ fids: ['a', 'b'] })).toEqual({
    err_code: '0',
    datas: answers[0]?.datas,
  });
  expect(asked).toEqual([['a', 'b'], ['c'], ['b']]);
});

it('never fails', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new Error('offline')));
  expect(await getImgUrls({ fids: ['d'] })).toEqual({
    err_code: '0',
    datas: { d: '' },
    unanswered: ['d'],
  });
});

it('waits for no picture for ever, and takes one that comes late for the next who asks', async () => {
  vi.useFakeTimers();
  let arrive = (_: Response): void => {};
  const late = new Promise<Response>((resolve) => {
    arrive = resolve;
  });
  vi.stubGlobal('fetch', () => late);
  const first = getImgUrls({ fids: ['e'] });
  await vi.advanceTimersByTimeAsync(10_000);
  expect((await first).datas).toEqual({ e: '' });
  arrive(Response.json({ err_code: '0', datas: { e: 'url-e' } }));
  vi.useRealTimers();
  await vi.waitFor(async () =>
    expect((await getImgUrls({ fids: ['e'] })).datas).toEqual({ e: 'url-e' }),
  );
});
