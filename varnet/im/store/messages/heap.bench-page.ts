/*
 * Puts two functions on the window that fill the page with the same conversations and messages,
 * `plain` as bare objects and `stored` by way of the store. Both use the same makers, so the
 * difference in heap comes from the store. The page's login and settings are set while this module
 * loads, before `stored` imports the store.
 */
import { runInAction } from 'mobx';
import { fakePage } from '../../../shared/page/page.fake';
import type { Rec } from '../../../shared/values/read';

/** Many messages, as the store keeps them and as plain records. */
const CONVERSATIONS = 5000;
const WINDOW = 20;
/**
 * A BigInt, because numbers above 2^53 are no longer exact and neighbouring ids would become
 * equal.
 */
const START = 7_000_000_000_000_000_000n;

const idOf = (place: number): string => String(369504626400000 + place);
/**
 * Places run on across the conversations: number 3 has the places 3, 5003 and so on up to 95003,
 * so no two messages share an id.
 */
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

/** The window of a conversation, oldest first. */
const windowOf = (place: number): Rec[] =>
  Array.from({ length: WINDOW }, (_, at) => message(at * CONVERSATIONS + place, idOf(place)));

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

fakePage({ login: { uid: '1', cid: '7' }, mainInfo: { locaIdxDb: false, sesLimit: 0 } });
globalThis.__zxImStore__ = undefined;

const places = Array.from({ length: CONVERSATIONS }, (_, place) => place);
const sessions = () => places.map((place) => session(idOf(place)));

Object.assign(window, {
  plain() {
    // Hung on the window so that the records stay reachable while the heap is measured.
    Object.assign(window, { made: [sessions(), places.map(windowOf)] });
  },

  async stored() {
    // Imported here because a static import would run before `fakePage`.
    const { store } = await import('..');
    const { messagesOf } = await import('./received');
    const made = sessions();
    runInAction(() => {
      store.state.session.sessionInfo.merge(made.map((one) => [one.id, one]));
      store.state.session.sessionList = made.map(({ id, updateTime, topTime, sortWeight }) => ({
        id,
        updateTime,
        topTime,
        sortWeight,
      }));
    });
    for (const place of places) {
      const messages = messagesOf({ msg_list: windowOf(place) });
      // Nothing here holds on to the decoded messages after their round, so what remains is what
      // the store keeps.
      store.action.message.receive({ sessionId: idOf(place), messages });
    }
    return store.state.message.messageInfo.size;
  },
});
