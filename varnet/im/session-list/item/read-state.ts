import { useStable } from 'component-kit/use-stable';
import { debounce } from 'lodash-es';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import { overdue } from '../../../shared/answers/overdue';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { getText } from '../../../shared/lang';
import { kindOf, type Receipt } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { store } from '../../store';
import { isRealId } from '../../store/ids';
import type { SessionView } from '../../store/views';

const DELAY = 100;

const { messageInfo } = store.state.message;

interface ReadState {
  text: string;
  title: string;
}

/** What the other person does with a message: the states afterwards and until then. */
const STATES: Readonly<Record<Receipt, () => { done: ReadState; open: ReadState }>> = {
  accepted: () => ({
    done: {
      text: getText('sessionList.read.accepted', '[已接]'),
      title: getText('sessionList.readTip.accepted', '对方已接'),
    },
    open: {
      text: getText('sessionList.read.unaccepted', '[未接]'),
      title: getText('sessionList.readTip.unaccepted', '对方暂时未接'),
    },
  }),
  received: () => ({
    done: {
      text: getText('sessionList.read.checked', '[已查收]'),
      title: getText('sessionList.readTip.checked', '对方已查收'),
    },
    open: {
      text: getText('sessionList.read.unchecked', '[未查收]'),
      title: getText('sessionList.readTip.unchecked', '对方暂时未查收'),
    },
  }),
  read: () => ({
    done: {
      text: getText('sessionList.read.seen', '[已读]'),
      title: getText('sessionList.readTip.seen', '对方已读'),
    },
    open: {
      text: getText('sessionList.read.unseen', '[未读]'),
      title: getText('sessionList.readTip.unseen', '对方暂时未读'),
    },
  }),
};

/** Whether the last word is the user's own, so that it matters if the other one has read it. */
export function isAwaitingReader({ id, type, msg, maxServerId }: SessionView): boolean {
  if (type !== ondrel.CONVERSATION_TYPE_SINGLE || !msg || !isRealId(maxServerId)) return false;
  const self = loginText('uid');
  const isOwn = id !== self && msg.u?.uid === self;
  return isOwn && String(msg.r?.type) !== ondrel.MESSAGE_TYPE_TIPS;
}

/** "missing": the message has to be fetched first. */
export function readStateOf({ msg, maxServerId = '' }: SessionView): ReadState | 'missing' | null {
  const known = messageInfo.get(maxServerId);
  if (!known) return 'missing';
  const [told, shown] = [known.msg.r, msg ? msg.r : undefined];
  if (String(told?.ts) !== String(shown?.ts) || String(told?.type) !== String(shown?.type)) {
    return null;
  }
  const { done, open } = STATES[kindOf(String(told?.type)).receipt ?? 'read']();
  const readers = Number(known.readNumber) || 0;
  return readers > 0 && readers === Number(known.userNumber) ? done : open;
}

/** Messages that were looked up since this page began: from then on the server tells who reads them. */
const lookedUp = new Set<string>();

/**
 * Whether the last message may have been read without a push, while the line was broken or the
 * client closed.
 */
function mayBeRead(row: SessionView): boolean {
  const { readNumber, userNumber } = messageInfo.get(row.maxServerId ?? '') ?? {};
  return isAwaitingReader(row) && Number(readNumber) < Number(userNumber);
}

/** Fetches the messages of a conversation as long as its row needs them, and again after a broken connection. */
export function useMessages(row: SessionView, isNeeded: boolean, isNotView: boolean): void {
  const load = useStable((isMissing: boolean, byReconnect: boolean) => {
    const { id, type = '', maxServerId = '' } = row;
    const isOld = (byReconnect || !lookedUp.has(maxServerId)) && mayBeRead(row);
    if (!isMissing && !isOld) return;
    lookedUp.add(maxServerId);
    void overdue.ask(`messages of ${id}`, () =>
      store.action.message.getFirstPageMsgs({ id, type, byReconnect }),
    );
  });
  const [soon] = useState(() => debounce(load, DELAY));
  useEffect(() => {
    if (isNotView) return;
    soon(isNeeded, false);
    return () => soon.cancel();
  }, [isNeeded, isNotView, soon]);
  // What was asked before the line broke may never be answered.
  useReconnect(() => soon(isNeeded, true), !isNotView);
}
