/*
 * Builds a fake page whose server answers with 5,000 conversations, and puts `measure()` on the
 * window for the benchmark to call. The fake answer stamps `answeredAt` and the autorun stamps
 * `shownAt`; their difference is the cost of the first list. That list has to be loaded before the
 * message frames are timed, since they change conversations that are already there.
 */
import { autorun, runInAction } from 'mobx';
import { fakePage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';
import type { SessionActions } from '.';

/** What a list of thousands of conversations costs its store and its views. */
const CONVERSATIONS = 5000;
const BUSY = 50;
const ROWS_IN_SIGHT = 15;

const idOf = (place: number): string => String(369504626400000 + place);
const body = (place: number) => ({
  r: { type: '1', ts: String(place) },
  u: { uid: '9', n: '李四' },
  dt: [{ txt: { v: `第 ${place} 条消息` } }],
});

/**
 * Places divisible by 3 get type 2, those divisible by 500 are topped (10 of 5,000), and unread
 * counts cycle from 0 to 3.
 */
const entryOf = (place: number): Rec => ({
  conversation_id: idOf(place),
  conversation_type: place % 3 === 0 ? '2' : '1',
  update_time: String(1_700_000_000 + place),
  top_time: place % 500 === 0 ? '1' : '0',
  unread_msg_num: String(place % 4),
  msg: [{ srv_msg_id: String(place + 1), msg: body(place) }],
  info: { name: `会话 ${place}`, avatar: `a${place}`, avatar_url: `https://files.test/${place}` },
});

fakePage({
  login: { uid: '1', cid: '7' },
  mainInfo: { locaIdxDb: false, sesLimit: 0 },
  company: { fold_conf: { switch: 1 } },
  action: { msgTrain: { getFoldGidsMap: () => ({ [idOf(3)]: true, [idOf(6)]: true }) } },
  serverTime: 1_800_000_000,
  io: {
    sessionList: {
      GoSyncSessionList: async ({ filterFun } = {}) => {
        const entries = Array.from({ length: CONVERSATIONS }, (_, place) => entryOf(place));
        filterFun?.(entries);
        // Stamped after the entries are built and filtered, so that making them doesn't count as
        // list time.
        answeredAt = performance.now();
        const envelope = { err_code: '0', err_msg: '' };
        return { ...envelope, res: envelope, msg_conversation_info: entries, srv_sesion_uc: '1' };
      },
    },
  },
});
globalThis.__zxImStore__ = undefined;

let answeredAt = 0;
let shownAt = 0;

/** Reads what the screen reads: the list, the rows in sight, the badge. */
async function watchList() {
  const { store } = await import('..');
  const { session } = store.computed;
  autorun(() => {
    const rows = session.recentFilterFoldGroupSess;
    rows.slice(0, ROWS_IN_SIGHT).map((row) => row.msgTxt);
    void session.unMarkNumber;
    shownAt = performance.now();
  });
  return store.action.session;
}

/**
 * Starts above all update times of the entries and rises with each message, so each one carries
 * the highest weight so far and moves its conversation.
 */
let time = 1_800_000_000;
const message = (place: number) => {
  time += 1;
  return { msg: body(place), mark: place, updateTime: String(time), sortWeight: time };
};

/**
 * Sorts the given array in place. Of 101 values it takes index 50, of 50 the upper middle one at
 * index 25.
 */
const median = (values: number[]): number => values.sort((a, b) => a - b)[values.length >> 1] ?? 0;

/** Milliseconds of one frame's share: whatever came since the last one, in one action. */
function frameOf(session: SessionActions, messages: number): number {
  const start = performance.now();
  // The action holds the autorun back until all messages are in, then runs it once before the
  // clock is read again. 200 messages reach places 0, 40 and so on to 1960, four times each.
  runInAction(() => {
    for (let count = 0; count < messages; count += 1) {
      session.mergeSesInfo(idOf((count % BUSY) * 40), message(count));
    }
  });
  return performance.now() - start;
}

Object.assign(window, {
  async measure() {
    const session = await watchList();
    await session.getSessionList();
    const list = shownAt - answeredAt;
    const single = median(Array.from({ length: 101 }, () => frameOf(session, 1)));
    const burst = median(Array.from({ length: 50 }, () => frameOf(session, 200)));
    return { list, single, burst };
  },
});
