/*
 * Keeps the strong notices that still wait for an answer and draws the first of them as cards.
 * `createPanel` holds the list outside of React and hands each new version to `CallsPanel` through
 * `draw`. Notices come in one by one through `addCall`, which other code reaches by the global, or
 * together from the server's list, which `read` merges with what is there. Both buttons of a card
 * end in `removeCall`, which remembers the ids so that a later `read` doesn't bring the notice
 * back.
 */
import { Button } from 'component-kit';
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { afterList } from '../../../shared/answers/after-list';
import { isResSuccess } from '../../../shared/answers/answer';
import { oneAtATime } from '../../../shared/answers/one-at-a-time';
import { renewal } from '../../../shared/answers/renewal';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import { bus } from '../../../shared/page';
import { im } from '../../../shared/page/event-names';
import { getAliasById, nameOf } from '../../../shared/records';
import { dateFormat } from '../../../shared/shared-utils';
import { beginningOf } from '../../../shared/values/beginning';
import { list, type Rec, record, text } from '../../../shared/values/read';
import { UserAvatar } from '../../../shared/widgets/user-avatar';
import { store } from '../../store';
import './calls.css';

/** A strong notice that waits for an answer. */
export interface CallItem {
  call_id: string;
  uid: string;
  name: string;
  avatar: string;
  content: string;
  /** The message that carries it. */
  srv_msg_id: string;
  /** Seconds. */
  created_at: number | string;
  /** `targeted`: the other person or the group. */
  conversation: { type: string; targeted: string };
}

/** Which ones: by their ids, or by their message. */
interface CallsMeant {
  callId?: string;
  callIds?: readonly string[];
  msgId?: string;
}

interface CallsPanelApi {
  addCall(item: CallItem): void;
  removeCall(meant: CallsMeant): void;
  getOfflineList(): Promise<void>;
  gotoSession(type: string, sessionId: string, serverId: string): void;
}

declare global {
  /** As long as the conversations are on the screen. */
  var __zxCallsPanel__: CallsPanelApi | undefined;
}

/**
 * The others stay in the list, and move up when a card goes.
 */
const SHOWN = 2;
const WITH_CLOCK = 2;

/**
 * One match is enough. What isn't given is undefined and equals no id, as ids are strings: with
 * only `msgId` set, the other two comparisons are false.
 */
const isMeant = ({ call_id, srv_msg_id }: CallItem, { callId, callIds, msgId }: CallsMeant) =>
  call_id === callId || srv_msg_id === msgId || (callIds?.includes(call_id) ?? false);

/** As the server lists it. */
function readCall(entry: unknown): CallItem[] {
  // Answers a list of one or none, so that `flatMap` drops an entry that lacks either id. Without
  // them it could be neither recognised nor removed. Other fields that are missing become empty
  // strings.
  const { conversation, ...call } = record(entry);
  const { type, targeted } = record(conversation);
  const field = (name: string): string => text(call[name]) ?? '';
  const ids = { call_id: field('call_id'), srv_msg_id: field('srv_msg_id') };
  if (!ids.call_id || !ids.srv_msg_id) return [];
  return [
    {
      ...ids,
      uid: field('uid'),
      name: field('name'),
      avatar: field('avatar'),
      content: field('content'),
      created_at: field('created_at'),
      conversation: { type: text(type) ?? '', targeted: text(targeted) ?? '' },
    },
  ];
}

/** The panel, and the list that the server keeps for those who were away. */
function createPanel(draw: (calls: readonly CallItem[]) => void) {
  // Kept here and not read from the state of React, so that two calls in a row each see what the
  // one before has done, without a drawing in between.
  let calls: readonly CallItem[] = [];
  /** The server lists them until they are answered. */
  const putAside = new Set<string>();

  function show(next: readonly CallItem[]): void {
    calls = next;
    draw(next);
  }

  function removeCall(meant: CallsMeant): void {
    if (!meant.callId && !meant.callIds && !meant.msgId) {
      console.error('参数错误！无法找到要忽略的强通知。');
      return;
    }
    // Has to be worked out before `show`, which replaces the list that the ids are taken from.
    const gone = calls.filter((call) => isMeant(call, meant)).map(({ call_id }) => call_id);
    // The given `callIds` are noted even if no card has them: they may have been answered before
    // the server's list was read.
    for (const id of [...gone, ...(meant.callIds ?? [])]) putAside.add(id);
    show(calls.filter((call) => !isMeant(call, meant)));
  }

  async function read(): Promise<Rec> {
    // Holds the objects themselves, to tell what came in during the request. Say a and b are here,
    // c arrives meanwhile, and the server lists b and d: the result is c, b, d. The notice a goes,
    // since the server no longer has it.
    const before = new Set(calls);
    const answer: Rec = await store.action.message.getCallListOffline();
    // After a failure the cards stay as they are; the answer is passed on to `renewal`.
    if (!isResSuccess(answer)) return answer;
    // `putAside` is looked at after the answer, so a notice that was ignored during the request
    // stays away too.
    const told = list(answer.datas)
      .flatMap(readCall)
      .filter(({ call_id }) => !putAside.has(call_id));
    const isNew = (call: CallItem) =>
      !before.has(call) && !told.some(({ call_id }) => call_id === call.call_id);
    show([...calls.filter(isNew), ...told]);
    return answer;
  }
  const missed = renewal('strong notices', read, { isInView: true });

  const panel: CallsPanelApi = {
    addCall(item) {
      if (!item.call_id || !item.srv_msg_id) {
        console.error('参数错误！无法添加强通知。');
        return;
      }
      // The newest stands first. One with a `call_id` that is already here changes nothing, so the
      // keys of the cards stay unique.
      if (!calls.some(({ call_id }) => call_id === item.call_id)) show([item, ...calls]);
    },
    removeCall,
    getOfflineList: oneAtATime(async () => {
      missed.doubt();
      await missed.now();
    }),
    gotoSession(type, sessionId, serverId) {
      // Looking counts as an answer: the card goes first, and goes even if there is no bus to
      // carry the event.
      removeCall({ msgId: serverId });
      bus()?.emit(im.createSession, { type, sessionId, serverId });
    },
  };
  return { panel, missed };
}

/** The group that it was written in; of a conversation between two the sender's name says enough. */
const groupOf = ({ uid, conversation: { targeted } }: CallItem): string | undefined =>
  targeted === uid
    ? undefined
    : getAliasById(targeted) || store.state.session.sessionInfo.get(targeted)?.title;

/**
 * An observer because `groupOf` may read the title from the store: a group that gets its title
 * later is then named on the card.
 */
const Card = observer(function Card({ call, panel }: { call: CallItem; panel: CallsPanelApi }) {
  const { uid, name, avatar, content, srv_msg_id, created_at, conversation } = call;
  const group = groupOf(call);
  const ignore = getText('calls.ignore', '忽略');
  const look = getText('calls.look', '立即查看');
  return (
    <div className="call-card" role="alert">
      <div className="call-head">
        <UserAvatar uid={uid} name={name} avatar={avatar} type="1" />
        <div>
          <b className="one-line">{nameOf(uid, name)}</b>
          {group && <small className="one-line">{group}</small>}
        </div>
        <time>{dateFormat(Number(created_at) * 1000, WITH_CLOCK)}</time>
      </div>
      <p>{beginningOf(content) || '-'}</p>
      <div className="call-foot">
        <Button onClick={() => panel.removeCall({ msgId: srv_msg_id })}>{ignore}</Button>
        <Button
          type="primary"
          onClick={() => panel.gotoSession(conversation.type, conversation.targeted, srv_msg_id)}
        >
          {look}
        </Button>
      </div>
    </div>
  );
});

/** Strong notices that nobody has answered yet, over the rest of the window. */
export function CallsPanel() {
  const [calls, draw] = useState<readonly CallItem[]>([]);
  // Made once, by the initialiser. `draw` stays the same function for the life of the component,
  // so the panel can keep it, and the effect below doesn't run again.
  const [{ panel, missed }] = useState(() => createPanel(draw));
  useReconnect(missed.soon);
  useEffect(() => {
    globalThis.__zxCallsPanel__ = panel;
    afterList(panel.getOfflineList);
    // After this nobody finds the panel through the global, and renewals are stopped, so a list
    // that has left the screen isn't fed any longer.
    return () => {
      globalThis.__zxCallsPanel__ = undefined;
      missed.stop();
    };
  }, [panel, missed]);
  return (
    <div className="calls-panel">
      {calls.slice(0, SHOWN).map((call) => (
        <Card key={call.call_id} call={call} panel={panel} />
      ))}
    </div>
  );
}
