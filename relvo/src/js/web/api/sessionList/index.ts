import { mapValues, pick, toString as toText } from 'lodash-es';
import { ask, type Callback, type Scene } from '../../../helpers/ask';
import { decoratorTool } from '../../../helpers/decorator-tool';
import { isSuccess } from '../../../helpers/is-success';
import { pages } from '../../../helpers/pages';
import type { Leaf, Rec } from '../../../types';
import { mapInSlices } from '../../../util/in-slices';
import { isRecord } from '../../../util/is-record';
import { records } from '../../../util/records';
import { SELF, Socket, type SocketProps, socketSymbol } from '../../data-handle/main';
import { Notice, type NoticeOn } from '../../data-handle/notice';
import { botReport, upSessionSetting } from '../../fetch/sessionList';
import type {
  SelSessionListData,
  SyncSessionListData,
  UpdateSessionData,
} from '../../interface/sessionList';
import { conversationUpdateMask } from '../../mask/sessionList';
import {
  delSessionList,
  syncSessionList,
  syncSessionWS,
  updateSession,
  updateSessionRead,
} from '../../protocol/sessionList';
import { addInfo, readEntry } from './entries';

const go = decoratorTool('sessionList');

type SessionListQuery = SyncSessionListData &
  Scene & {
    /** Takes entries out of the list, or puts some in, before anything is looked up for them. */
    filterFun?: (entries: Rec[]) => void;
  };

/** The scene that shows of people how they stand to the user, and no pictures. */
const PEERS = 'groupMembers_ferrow';
const NOT_KNOWN = '99';

/** What the user reads of a conversation that the server doesn't have. */
const notFound = { err_code: '10000027', err_msg: '会话不存在' };

/** What to ask for next. The last page is an empty one that names the server's version. */
function nextPage(answer: Rec): SyncSessionListData | undefined {
  const { srv_sesion_uc, srv_max_msg_id, msg_conversation_info } = answer;
  const isLast = records(msg_conversation_info).length === 0 && toText(srv_sesion_uc) !== '';
  if (srv_sesion_uc === undefined || isLast) return undefined;
  return { cli_conversation_uc: toText(srv_sesion_uc), cli_max_msg_id: toText(srv_max_msg_id) };
}

/** The user's list of conversations. */
export class SessionList extends Socket {
  declare readonly ToUpdateSessionRead: NoticeOn;
  readonly monitor = [
    { name: 'ToUpdateSessionRead', protocol: updateSessionRead, explain: '会话数据变更' },
  ];

  constructor(props: SocketProps) {
    super(props);
    new Notice({ ...props, monitor: this.monitor, self: this });
  }

  /** The list, or what has changed in it since a version, with all that is shown of each entry. */
  readonly GoSyncSessionList = go(
    'GoSyncSessionList',
    async ({ sceneName, filterFun, ...data }: SessionListQuery = {}, fn?: Callback) => {
      const answer = await ask(this, syncSessionList, data, {
        fn,
        fnData: (first) => this.#withFurtherPages(first, data),
      });
      if (!Array.isArray(answer.msg_conversation_info)) return answer;
      const entries: Rec[] = answer.msg_conversation_info;
      if (entries.length > 0) filterFun?.(entries);
      if (entries.length > 0) {
        await mapInSlices(entries, readEntry);
        await addInfo(this, entries, sceneName);
      }
      return answer;
    },
  );

  readonly GoDelSessionList = go('GoDelSessionList', (data: SelSessionListData, fn?: Callback) =>
    ask(this, delSessionList, data, { fn }),
  );

  readonly GoUpSessionSetting = go('GoUpSessionSetting', upSessionSetting);
  readonly GoBotReport = go('GoBotReport', botReport);

  /** One conversation, as the list has it. */
  readonly GoSyncSession = go('GoSyncSession', async ({ chat_id }: { chat_id?: Leaf }) => {
    const { res, info } = await ask(this, syncSessionWS, { peer_id: chat_id });
    const result: Rec = { ...(isRecord(res) && res) };
    if (result.err_code === NOT_KNOWN) result.err_code = notFound.err_code;
    if (result.err_msg === 'db record is not exist.') result.err_msg = notFound.err_msg;
    if (!isRecord(info)) return result;

    const entry = readEntry({ ...info, top_time: info.sticky_tm || info.top_time });
    await Promise.all([addInfo(this, [entry]), this.#refreshNewest(entry)]);
    return { ...result, datas: entry };
  });

  /** Asks again for what is shown of the peers of entries. Each comes with `info`, or still with `isPeerUnknown`. */
  readonly GoGetPeers = go('GoGetPeers', async ({ entries }: { entries: readonly Rec[] }) => {
    const peers = entries.map((entry) => pick(entry, ['conversation_type', 'conversation_id']));
    // Nobody waits for it: a slow server may take its time.
    await addInfo(this, peers, PEERS, {});
    return { err_code: '0', entries: peers };
  });

  /** Writes the given fields of an entry. */
  readonly GoUpdateSession = go('GoUpdateSession', (data: UpdateSessionData = {}) => {
    const fields = pick(data, ['explicit_flag', 'unread_msg_num', 'last_msg', 'active_flag']);
    const update_mask = conversationUpdateMask.Get(
      mapValues(fields, (value) => value !== undefined),
    );
    return ask(
      this,
      updateSession,
      { ...data, update_mask },
      {
        fnData: (answer) =>
          isSuccess(answer)
            ? { ...answer, update: conversationUpdateMask.GetState(answer.update_mask) }
            : answer,
      },
    );
  });

  async #withFurtherPages(first: Rec, asked: SyncSessionListData): Promise<Rec> {
    const start = pick(asked, ['cli_conversation_uc', 'cli_max_msg_id']);
    const answers = await pages(first, start, nextPage, (cursor) =>
      ask(this, syncSessionList, cursor),
    );
    const entries = answers.flatMap((answer) => records(answer.msg_conversation_info));
    // A conversation that changed meanwhile comes twice, and the later page knows more of it.
    const newest = new Map(entries.map((entry) => [toText(entry.conversation_id), entry]));
    return { ...first, msg_conversation_info: [...newest.values()] };
  }

  /** The entry of a one-to-one conversation may lag behind its newest message. */
  async #refreshNewest(entry: Rec): Promise<void> {
    if (toText(entry.conversation_type) !== '1') return;
    const answer = await this[socketSymbol][SELF].single.GoSyncMsg({
      from_uid: toText(entry.conversation_id),
      limit: 1,
      sync_type: 2,
      srv_msg_id_start: 0,
      srv_msg_id_end: -1,
    });
    if (isSuccess(answer)) entry.msg = answer.msg_list;
  }
}
