// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { afterEach, expect, test, vi } from 'vitest';
import { clearPage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import { answered, NOW, startStore } from '../store.fake';

afterEach(clearPage);

/**
 * The total is a text here, which take has to turn into a number before it compares it with the
 * length of the list.
 */
const hits = (count: number, total: number, name = 'm') =>
  answered({
    datas: {
      total: String(total),
      hits: Array.from({ length: count }, (_, at) => ({
        svr_msg_id: `${name}${at}`,
        from_uid: '5',
        send_time: '9',
        msg_body: '{"dt":[{"txt":{"v":"x"}}]}',
      })),
    },
  });

async function start() {
  const asked: Rec[] = [];
  const answers: (Rec | Promise<Rec>)[] = [];
  // Answers are handed out in the order in which they were queued. With none left the request
  // rejects, as if the network were gone.
  const ask = vi.fn(async (request: object = {}): Promise<Rec> => {
    asked.push({ ...request });
    return answers.shift() ?? Promise.reject(new Error('offline'));
  });
  const search: Record<string, typeof ask> = { GoSearchSingleMsg: ask, GoSearchGroupMsg: ask };
  const page = await startStore({ io: { search } });
  const { record } = page.action;
  // The blanks around the keyword show that it is trimmed, and type 2 leads to the group search,
  // hence "gid" in the request.
  const query = (pageNum: number, keyword = ' a ') =>
    record.query({ sessionId: '20', sessionType: '2', keyword, pageNum, msgType: ['4', '19'] });
  return { ...record, state: page.state.record, query, asked, answers };
}

test('pages come one after the other until all is there; the same is asked once', async () => {
  const { state, query, asked, answers, clear } = await start();
  answers.push(hits(20, 45), hits(20, 45, 'n'), hits(5, 45, 'o'));
  expect(await query(0)).toBeUndefined();
  expect(await query(0)).toBe('ignore');
  await query(1);
  expect([state.list.length, state.total, state.done]).toEqual([40, 45, false]);
  await query(2);
  expect([state.list.length, state.done]).toEqual([45, true]);
  expect(asked).toHaveLength(3);
  expect(asked[2]).toEqual({
    size: 20,
    from: 40,
    keyword: 'a',
    gid: '20',
    svr_msg_id: undefined,
    up: 'false',
    msg_type: '4,19',
    search_all_url: true,
    start_time: 0,
    finish_time: NOW,
  });
  clear();
  // After clear the same first page is sent again, as the fourth request. An empty page ends the
  // search.
  answers.push(hits(0, 0));
  await query(0);
  expect([asked.length, state.list.length, state.done]).toEqual([4, 0, true]);
});

test('an answer that something newer has overtaken changes nothing', async () => {
  const { state, query, answers } = await start();
  let answerLate = (_answer: Rec): void => {};
  const late = new Promise<Rec>((resolve) => (answerLate = resolve));
  // The first request gets the answer that is held back, the second one is answered at once.
  answers.push(late, hits(1, 1, 'new'));
  const first = query(0, 'a');
  // Whoever asks the same meanwhile waits for it too.
  const again = query(0, 'a');
  await query(0, 'ab');
  answerLate(hits(20, 20));
  // The repeated query hangs on the promise of the first, so it ends only when the late answer is
  // there.
  expect(await Promise.all([first, again])).toEqual(['ignore', 'ignore']);
  expect(state.list.map(({ svr_msg_id }) => svr_msg_id)).toEqual(['new0']);
});

test('a page that failed can be asked for again, and leaves what is there', async () => {
  const { state, query, answers } = await start();
  // The first try for page 1 gets an error code, the second finds the queue empty and rejects.
  // Both must end as "failed", and neither may block the next try.
  answers.push(hits(20, 21), answered({}, '31'));
  await query(0);
  expect(await query(1)).toBe('failed');
  expect(await query(1)).toBe('failed');
  expect(state.list).toHaveLength(20);
  // 20 and 1 make up the total of 21.
  answers.push(hits(1, 21, 'n'));
  await query(1);
  expect(state.done).toBe(true);
});
