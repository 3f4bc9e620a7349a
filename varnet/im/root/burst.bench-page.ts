/*
 * Loads a store with 5,000 conversations and puts it under strain in a page, with a faked server
 * that answers from messages made beforehand. One run pushes 10,000 messages through the
 * registered listener and reports the longest frame; the other two fill the memory with equal sets
 * of messages, as plain records or through the store. The count of announced messages is shared:
 * the pushes raise it, and the faked sync limits its answers by it. The store and the push module
 * are imported inside the functions, after the fake page has been set up.
 */
import { autorun } from 'mobx';
import { fakePage } from '../../shared/page.fake';
import type { Rec } from '../../shared/read';

/** What the store does while a great many messages arrive, beside a large list. */
const CONVERSATIONS = 5000;
const BUSY = 50;
const MESSAGES = 10_000;
const WINDOW = 20;
const PUSHES_AT_ONCE = 100;
/**
 * Far above the integers that a number holds exactly, so ids are added and compared as BigInt. As
 * numbers, neighbouring ids would become equal.
 */
const START = 7_000_000_000_000_000_000n;

const idOf = (place: number): string => String(369504626400000 + place);
const serverId = (place: number): string => String(START + BigInt(place));

/** As the client library decodes it. */
function message(place: number, group: string): Rec {
  const sender = { uid: '9', name: '李四', avatar: 'a9' };
  const text = `第 ${place} 条消息：会议改到下午三点，请大家准时参加。`;
  return {
    srv_msg_id: serverId(place),
    cli_msg_id: `c${place}`,
    msg_order: String(place),
    msg_time: String(1_700_000_000 + place),
    from_uid: '9',
    to_uid: '1',
    group_id: group,
    msg_total_user_num: '12',
    msg_read_user_num: '1',
    explicit_flag: '0',
    msg: {
      r: { type: '1', ts: String(place) },
      u: { uid: '9', n: sender.name, a: sender.avatar },
      user: sender,
      dt: [{ txt: { v: text } }],
      client_dt: [{ key: 'txt', val: text }],
    },
  };
}

/** Of each busy conversation, oldest first. */
const written = new Map(
  Array.from({ length: BUSY }, (_, busy) => {
    // Every fortieth conversation is a busy one, from place 0 to place 1960, so they lie scattered
    // over the first part of the list.
    const group = idOf(busy * 40);
    // The busy conversations take turns: number 3 gets the places 4, 54, 104 and so on up to 9954,
    // 200 in all. Places begin at 1 because the id of place 0 is what each session has already
    // counted.
    const places = Array.from({ length: MESSAGES / BUSY }, (__, at) => 1 + busy + at * BUSY);
    return [group, places.map((place) => message(place, group))];
  }),
);

const answered = (more: Rec): Rec => ({ err_code: '0', res: { err_code: '0' }, ...more });

const heard: ((push: Rec) => void)[] = [];
const quiet = { on: () => '', off: () => true };
let announced = 0;

/** Answers what has been announced by then. */
async function GoSyncMsg({ group_id, srv_msg_id_start: start, limit }: Rec): Promise<Rec> {
  await new Promise((resolve) => setTimeout(resolve, 1));
  const there = written.get(String(group_id)) ?? [];
  const from = there.findIndex(
    ({ srv_msg_id }) => BigInt(String(srv_msg_id)) >= BigInt(String(start)),
  );
  // Rounded up: 51 announced messages give 2, which is how many the first busy conversation has
  // had by then.
  const end = Math.ceil(announced / BUSY);
  return answered({ msg_list: there.slice(from, Math.min(end, from + Number(limit))) });
}

fakePage({
  login: { uid: '1', cid: '7' },
  mainInfo: { locaIdxDb: false, sesLimit: 0, isInactive: false },
  action: { mainInfo: { currNavIsMsg: () => true } },
  serverTime: 1_800_000_000,
  io: {
    login: { whenLoggedOn: async () => {} },
    single: { ToMsgNotice: quiet, ToMsgReadStatusNotice: quiet },
    group: {
      ToMsgNotice: { ...quiet, on: (listener: (push: Rec) => void) => heard.push(listener) },
      ToMsgReadStatusNotice: quiet,
      ToOtherNotice: quiet,
      GoSyncMsg,
      GoSyncGroupMemberList: async () => answered({ members: [] }),
    },
    application: { ToMsgNotice: quiet },
    sessionList: { ToUpdateSessionRead: quiet },
    msg: { ToTransferNoticeArriving: quiet },
  } as object,
});
globalThis.__zxImStore__ = undefined;

const session = (id: string) => ({
  id,
  type: '2',
  title: `会话 ${id}`,
  avatar: 'a',
  avatarUrl: '',
  msg: null,
  mark: 0,
  tag: [],
  flags: { at: '0', audio: '0', follow: '0', emoji: '0' },
  isTop: '0',
  isCall: '0',
  topTime: '0',
  updateTime: '1600000000',
  sortWeight: 1_600_000_000,
  maxServerId: serverId(0),
  countedId: serverId(0),
  fromId: id,
  toUid: '1',
  isExternalUser: '0',
  isOneCompany: '1',
  label: 0,
  groupStatus: '1',
  isIdleUser: false,
  groupType: false as const,
  isPublicGroup: false,
});

async function open() {
  const { store } = await import('../store');
  const { runInAction } = await import('mobx');
  const ids = Array.from({ length: CONVERSATIONS }, (_, place) => idOf(place));
  // One action for both, so that observers don't run between the records and the list that refers
  // to them.
  runInAction(() => {
    store.state.session.sessionInfo.merge(ids.map((id) => [id, session(id)]));
    store.state.session.sessionList = ids.map((id) => {
      const { updateTime, topTime, sortWeight } = session(id);
      return { id, updateTime, topTime, sortWeight };
    });
  });
  return store;
}

/** The longest time between two frames until `isOver`. */
async function longestFrame(isOver: () => boolean): Promise<number> {
  // The promise hands its resolver to requestAnimationFrame as the callback, so it resolves to the
  // timestamp of the frame.
  let last = await new Promise(requestAnimationFrame);
  let longest = 0;
  while (!isOver()) {
    const now = await new Promise<number>(requestAnimationFrame);
    longest = Math.max(longest, now - last);
    last = now;
  }
  return longest;
}

Object.assign(window, {
  async burst() {
    const store = await open();
    const { listenToPushes } = await import('./pushes');
    const { session: views } = store.computed;
    // What the screen reads: the rows in sight, the badge and the open conversation.
    autorun(() => {
      // The values are thrown away; reading them is what makes autorun depend on them, so each
      // change costs the work that a real screen would cause.
      views.recentAllSessions.slice(0, 15).map((row) => row.msgTxt);
      void views.unMarkNumber;
      const shown = store.state.message.messageList.get(store.state.session.current ?? '') ?? [];
      shown.map(({ id }) => store.state.message.messageInfo.get(id));
    });
    listenToPushes();
    await store.action.session.setCurrent(idOf(0));
    await new Promise((resolve) => setTimeout(resolve, 500));

    const all = [...written.values()];
    const push = (): void => {
      for (let count = 0; count < PUSHES_AT_ONCE && announced < MESSAGES; count += 1) {
        // Message 120 belongs to busy conversation 20 and is its third, which has place 121. So
        // ids rise by one from push to push, across all conversations.
        const { srv_msg_id, group_id, msg } =
          all[announced % BUSY]?.[Math.floor(announced / BUSY)] ?? {};
        announced += 1;
        heard[0]?.({ srv_msg_id, from_group_id: group_id, push_msg: msg });
      }
      // A new task for each hundred lets the browser draw in between; otherwise the whole burst
      // would be a single frame.
      if (announced < MESSAGES) setTimeout(push);
    };
    push();
    const isDone = () =>
      [...written].every(([id, messages]) => {
        // A conversation is done once its last message has been counted. The measurement goes on
        // until all fifty are.
        const { countedId } = store.state.session.sessionInfo.get(id) ?? {};
        return countedId === messages.at(-1)?.srv_msg_id;
      });
    return longestFrame(isDone);
  },

  /** The same messages as plain records, the yardstick for the store. */
  plain() {
    const made = Array.from({ length: CONVERSATIONS * WINDOW }, (_, place) =>
      message(place, idOf(place % CONVERSATIONS)),
    );
    // The page keeps a reference, or the garbage collection before the measurement would free the
    // records.
    Object.assign(window, { made });
  },

  async stored() {
    const store = await open();
    const { messagesOf } = await import('../store/messages/received');
    for (let place = 0; place < CONVERSATIONS; place += 1) {
      const id = idOf(place);
      // Conversation 7 gets the places 7, 5007 and so on up to 95,007, just as in plain(), so both
      // runs hold the same messages.
      const msg_list = Array.from({ length: WINDOW }, (_, at) =>
        message(at * CONVERSATIONS + place, id),
      );
      store.action.message.receive({ sessionId: id, messages: messagesOf({ msg_list }) });
    }
    return store.state.message.messageInfo.size;
  },
});
