import { action } from 'mobx';
import { Latest } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { readOwnBody } from '../../../shared/messages/body';
import { loginText, mainIo } from '../../../shared/page';
import { watcher } from '../../../shared/page-db/records';
import { Snapshot } from '../../../shared/page-db/snapshot';
import type { MessageBody } from '../../../shared/types';
import { list, number, record, text } from '../../../shared/values/read';
import type { States } from '../states';
import { showChangeError } from './changes-errors';
import type { LookAt } from './changes-look';
import { isRecall, saysSame } from './records';
import type { Edit, MessagePlace } from './state';
import { untilAnswered } from './until-answered';

/** What waits for the server of one message. */
interface Waiting {
  edit?: Edit;
  recall?: MessagePlace;
}

const STAGES = ['underway', 'refused', 'recalled'] as const;

function readPlace(data: unknown): MessagePlace | undefined {
  const { sessionId, type, id } = record(data);
  const place = { sessionId: text(sessionId) ?? '', type: text(type) ?? '', id: text(id) ?? '' };
  return Object.values(place).every(Boolean) ? place : undefined;
}

function readEdit(data: unknown): Edit | undefined {
  const { order, msg, replaces, stage } = record(data);
  const place = readPlace(data);
  const known = STAGES.find((one) => one === stage);
  const body = readOwnBody(msg);
  if (!place || !known || !body.dt) return undefined;
  return {
    ...place,
    order: text(order),
    msg: body,
    replaces: list(replaces).map(number),
    stage: known,
  };
}

function readWaiting(data: unknown): Waiting | undefined {
  const { edit, recall } = record(data);
  const waiting = { edit: readEdit(edit), recall: readPlace(recall) };
  return waiting.edit || waiting.recall ? waiting : undefined;
}

/**
 * Keeps edits and recalls that the server hasn't taken: on the disk at once, with their pictures, and whatever the
 * user wants of offline data. It sees by itself what is changed, and what became of the messages.
 */
export function changesOutbox(
  { message: state }: Pick<States, 'message'>,
  { look }: { look: LookAt },
) {
  const { restore, watch } = watcher();
  const users = new Latest(() => loginText('uid'));

  /** The message says something new: the edit may be there, or its message gone. */
  const settle = action((id: string, msg = state.messageInfo.get(id)?.msg): void => {
    const edit = state.edits.get(id);
    if (edit?.stage !== 'refused' || !msg || state.recalls.has(id)) return;
    if (isRecall(msg)) state.edits.set(id, { ...edit, stage: 'recalled' });
    else if (saysSame(edit.msg, msg)) state.edits.delete(id);
  });

  /** The program has ended before the server's answer came. Nothing goes out again by itself: the message tells. */
  async function lookAfter({ edit, recall }: Waiting): Promise<void> {
    const place = recall ?? (edit?.stage === 'underway' && edit);
    const login = mainIo()?.login;
    if (!place || !login) return;
    const counts = users.join();
    let msg: MessageBody | undefined;
    await login.whenLoggedOn();
    await untilAnswered(async () => {
      const found = await look(place);
      msg = found.msg;
      return found.answer;
    }, counts);
    if (!counts()) return;
    settle(place.id, msg);
    if (!recall) return;
    if (!msg || !isRecall(msg)) {
      showChangeError(getText('messagePageBody.error.recall', '消息撤回失败'));
    }
    waiting.changed(place.id);
  }

  const waiting = new Snapshot<Waiting>({
    prefix: 'unsaved_data_',
    delay: 1000,
    always: true,
    pieceOf(id) {
      const [edit, recall] = [state.edits.get(id), state.recalls.get(id)];
      return edit || recall ? { edit, recall } : undefined;
    },
    read: readWaiting,
    restore(found) {
      restore(() => {
        for (const [id, { edit }] of found) {
          if (!edit || state.edits.has(id)) continue;
          state.edits.set(id, edit.stage === 'underway' ? { ...edit, stage: 'refused' } : edit);
        }
      });
      for (const [id, one] of found) {
        settle(id);
        void lookAfter(one);
      }
    },
  });

  const follow = (id: string): void => {
    void waiting.writeNow(id);
    settle(id);
  };
  watch(state.edits, follow);
  watch(state.recalls, follow);
  watch(state.messageInfo, (id) => {
    if (state.edits.has(id)) settle(id);
  });
  watch(
    state.delMsgIds,
    action((id) => void state.edits.delete(id)),
  );

  return {
    /** The store is emptied, perhaps for another user. What lies on the disk stays there. */
    restart(): Promise<void> {
      users.stop();
      restore(() => {
        state.edits.clear();
        state.recalls.clear();
      });
      return waiting.restart();
    },
  };
}
