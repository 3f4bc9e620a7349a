// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import dayjs from 'dayjs';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../shared/page/page.fake';
import type { Rec } from '../../shared/values/read';
import { answered, startStore } from '../store/store.fake';

const tip = vi.hoisted(() => vi.fn());
vi.mock('../../shared/widgets/request-tip', () => ({ requestTip: { show: tip } }));

afterEach(() => {
  clearPage();
  vi.useRealTimers();
  vi.clearAllMocks();
});

async function start() {
  const ask = vi.fn(async (_request?: Rec): Promise<Rec> => {
    const hits = Array.from({ length: 20 }, () => ({ msg_body: '{"dt":[]}' }));
    return answered({ datas: { total: '60', hits } });
  });
  const days = vi.fn(async (): Promise<Rec> => {
    return answered({ datas: { hits: [{ date_time: '2026-09-08', count: 1 }] } });
  });
  const search: Record<string, typeof ask> = { GoSearchGroupMsg: ask, GoSearchAggsByDate: days };
  const { state } = await startStore({ io: { search } });
  const { RecordSearch } = await import('./search');
  vi.useFakeTimers();
  const records = new RecordSearch({ id: '20', type: '2' }, () => {});
  const settle = () => vi.advanceTimersByTimeAsync(500);
  records.search();
  await settle();
  return { ask, days, state, records, settle };
}

test('a change that is taken back in time ends the waiting, though nothing new is asked', async () => {
  const { ask, records, settle } = await start();
  records.toggleSender({ uid: '5', name: '李四' });
  records.toggleSender({ uid: '5', name: '李四' });
  expect(records.loading).toBe(true);
  await settle();
  expect([records.loading, ask.mock.calls.length]).toEqual([false, 1]);
});

test('the page that failed is the next one to be asked for', async () => {
  const { ask, records, settle } = await start();
  for (const answer of [answered({}, '31'), undefined]) {
    if (answer) ask.mockResolvedValueOnce(answer);
    records.loadMore();
    await settle();
    expect(ask.mock.lastCall?.[0]).toMatchObject({ from: 20 });
    expect(records.hasFailed).toBe(answer !== undefined);
  }
});

test('the days on which people wrote stay marked whatever is looked for', async () => {
  const { days, state, records, settle } = await start();
  records.toggleSender({ uid: '5', name: '李四' });
  await settle();
  expect(days).toHaveBeenCalledTimes(1);
  records.setKeyword('a');
  await settle();
  expect([...state.record.dateCount.keys()]).toEqual(['2026-09-08']);
});

test('five senders at most, and no end before the start', async () => {
  const { records } = await start();
  const chosen = [...'123456'].map((uid) => records.toggleSender({ uid, name: uid }));
  expect(chosen).toEqual([true, true, true, true, true, false]);
  expect(records.fromUsers).toHaveLength(5);
  const day = dayjs('2026-09-08');
  expect(records.setFinishTime(day)).toBe(true);
  expect(records.setStartTime(day)).toBe(true);
  expect((records.finishTime ?? 0) - (records.startTime ?? 0)).toBe(86_399);
  expect(records.setStartTime(day.add(1, 'day'))).toBe(false);
  expect(records.startTime).toBe(day.unix());
  expect(tip).toHaveBeenCalledTimes(2);
});
