/*
 * Keeps a group's pinned messages current from two sources: a request made once the group has
 * rested open, or through `useReconnect`, and the notices pushed meanwhile. Added messages from
 * both go through `take`, which reads them, leaves out what has gone since and hands the rest to
 * `keepStuck`. Removals are noted with `onNews` and then cut from the kept list, so an answer
 * still under way can't bring them back.
 */
import { useStable } from 'component-kit/use-stable';
import ondrel from 'ondrel';
import { useCallback, useEffect, useState } from 'react';
import { isResSuccess } from '../../../shared/answers/answer';
import { freshAnswers, type IsOld } from '../../../shared/answers/fresh-answers';
import { useLatest } from '../../../shared/answers/latest';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { list, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import { io } from '../../store/io';
import type { Told } from '../../store/messages/told-changes';
import type { MessageConversation } from '../item';
import { keepStuck, readStuck, stuckIn } from './entries';

/** The group must stay open this long before its pinned messages are asked for. */
const REST_MS = 2000;
/**
 * Other event values count as a removal, also a missing one, since `Number` then gives NaN.
 */
const ADDED = 1;

/** Keeps a group's stuck messages up to date while it is open. */
export function useStuck({ id, type }: MessageConversation): void {
  const latest = useLatest();
  const [{ since, onNews }] = useState(freshAnswers);
  const take = useCallback(
    (infos: unknown, isGone: IsOld = since(), told?: Told) =>
      void latest.use(readStuck(infos, told), (entries) =>
        keepStuck(
          id,
          entries.filter(({ msgId }) => !isGone(msgId)),
        ),
      ),
    [id, latest, since],
  );
  const ask = useStable(async (): Promise<void> => {
    if (type !== ondrel.CONVERSATION_TYPE_GROUP) return;
    const request = { conversation_id: id, conversation_type: type };
    const counts = latest.join();
    // Marked before the request goes out. Marked after the answer, it would miss the removals that
    // were pushed in between.
    const isGone = since();
    const { getStickMessage, listening } = store.action.message;
    const { answer, told } = await listening(() => getStickMessage(request));
    if (counts() && isResSuccess(answer)) {
      take(record(answer.datas).message_infos, isGone, told);
    }
  });
  useReconnect(ask);
  useEffect(() => {
    const timer = setTimeout(ask, REST_MS);
    const stuck = io().msg.ToMsgStickNotice;
    const key = stuck.on((push) => {
      const { event, datas } = record(record(push.push_msg).content);
      const { conversation_id, message_infos } = record(datas);
      if (text(conversation_id) !== id) return;
      if (Number(event) === ADDED) return take(message_infos);
      // An entry without a readable id becomes an empty string, so that `gone` holds nothing but
      // strings.
      const gone = list(message_infos).map((info) => text(record(info).message_id) ?? '');
      onNews(gone);
      keepStuck(
        id,
        stuckIn(id).filter(({ msgId }) => !gone.includes(msgId)),
      );
    });
    // A group left within the 2000 ms is not asked for by this timer.
    return () => {
      clearTimeout(timer);
      stuck.off(key);
    };
  }, [id, ask, take, onNews]);
}
