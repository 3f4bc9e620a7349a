import { action, when } from 'mobx';
import { choosePlace, fromHere } from '../../../shared/answers/here';
import { decodeHTML, messageFormat } from '../../../shared/messages';
import { tip } from '../../../shared/messages/kinds/tip';
import { holdsLocalTip, holdsTip } from '../../../shared/messages/local-tips';
import { patch } from '../../../shared/state';
import type { MessageBody, MessageRecord } from '../../../shared/types';
import { number } from '../../../shared/values/read';
import type { States } from '../states';
import type { MessageListEntry, MessageState } from './state';

type MessageFields = Partial<MessageRecord>;

type AnyMessage = Readonly<Omit<MessageRecord, 'type'>> | undefined;

/** Whether this client has written it itself. It is never sent, so that it stays "on its way" for good. */
export const isLocalTip = (message: AnyMessage): boolean =>
  message?.msg !== undefined && holdsLocalTip(message.msg);

/** Whether it is the line about a recalled message. */
export const isRecall = (msg: MessageBody): boolean =>
  holdsTip(msg) && tip.read(msg).event === 'recallMsg';

/** Seconds: when the message was edited last; 0 if it never was. */
export const editedAt = (msg: Pick<MessageBody, 'r'> | undefined): number => number(msg?.r?.mts);

const wordsOf = (msg: MessageBody): string => decodeHTML(messageFormat({ msg }).text);

/** Whether both are one version. The user may have edited a message on two devices within one second. */
export const saysSame = (one: MessageBody, other: MessageBody): boolean =>
  editedAt(one) === editedAt(other) && wordsOf(one) === wordsOf(other);

/** Whether a message is on its way or could not be sent: it exists here only. */
export const isOnlyHere = (message: AnyMessage): boolean =>
  message !== undefined &&
  Boolean(
    message.sendLoading || message.sendError || message.uploadLoading || message.uploadError,
  ) &&
  !isLocalTip(message);

/** Whether a message couldn't be sent, so that the user must send it again or delete it. */
const hasFailed = (message: AnyMessage): boolean =>
  Boolean(message?.sendError || message?.uploadError) && !isLocalTip(message);

type Settable =
  'searchId' | 'hisMsgsTopNoMore' | 'hisMsgsBottomNoMore' | 'isHisListMod' | 'isReadingBack';

/** The messages themselves. */
export function messageRecords({ message: state }: Pick<States, 'message'>) {
  let endSearch = (): void => {};

  const update = action('更新', ({ key, value }: { key?: string; value?: MessageFields }): void => {
    if (!key || !value || patch(state.messageInfo, key, value)) return;
    // Callers that add a message give its whole record.
    state.messageInfo.set(key, value as MessageRecord);
  });

  /** Sets the message to which the list scrolls. Ends when the user goes elsewhere before. */
  const setSearchId = action('设置具体消息id', (id: string | null = null): void => {
    endSearch();
    state.searchId = id;
    if (id === null) return;
    const isStillHere = fromHere();
    const forget = action(() => (state.searchId = null));
    endSearch = when(() => !isStillHere(), forget);
  });

  return {
    update,
    messageUpdate: (id: string, fields: MessageFields): void => update({ key: id, value: fields }),

    mergeMsgInfo: action(
      '仅对已有消息进行字段追加修改',
      (id: string, fields: MessageFields): void => {
        patch(state.messageInfo, id, fields);
      },
    ),

    /** A copy that may be changed. */
    getLocalMsgDataById(id: string): MessageRecord | undefined {
      const message = state.messageInfo.get(id);
      return message && structuredClone(message);
    },

    delMessageInfo: action('从messageInfo中删除消息', (id: string): void => {
      state.messageInfo.delete(id);
    }),

    /** Whether the message of an entry is on its way or could not be sent. */
    isErrMsg: ({ id }: Pick<MessageListEntry, 'id'>): boolean =>
      isOnlyHere(state.messageInfo.get(id)),

    /** Whether something that the user has written in a conversation couldn't be sent. */
    hasUnsent: (sessionId: string): boolean =>
      (state.messageList.get(sessionId) ?? []).some(({ id }) =>
        hasFailed(state.messageInfo.get(id)),
      ) ||
      [...state.edits.values()].some(
        (edit) => edit.sessionId === sessionId && edit.stage === 'refused',
      ),

    setSearchId,

    /** The user wants to see a message of the open conversation. */
    goToMessage(id: string): void {
      choosePlace();
      setSearchId(id);
    },

    setAtInfo: action('设置at信息', ({ key, value }: { key: string; value: unknown }): void => {
      state.atInfo.set(key, value);
    }),

    setValue: action(
      '设置标题',
      <Name extends Settable>({ key, value }: { key: Name; value: MessageState[Name] }): void => {
        (state as Pick<MessageState, Name>)[key] = value;
      },
    ),
  };
}

export type MessageRecords = ReturnType<typeof messageRecords>;
