import { compact, pick } from 'lodash-es';
import ondrel from 'ondrel';
import { codeOf } from '../../../shared/answers/answer';
import { freshAnswers } from '../../../shared/answers/fresh-answers';
import type { StillCounts } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import {
  cliendDt2dt,
  decodeHTML,
  messageFormat,
  msgValue2ClientDt,
} from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getCliId, getCurrTs } from '../../../shared/shared-utils';
import type {
  ClientItem,
  MessageBody,
  MessageRoot,
  MessageSender,
  Person,
  QuoteDraft,
} from '../../../shared/types';
import { number, type Rec, text } from '../../../shared/values/read';
import { askTwice } from '../ask-twice';
import { io } from '../io';
import type { States } from '../states';
import { type ChangeParts, withOthersWords } from './changes';
import { showChangeError } from './changes-errors';
import { isRecall } from './records';
import { untilAnswered } from './until-answered';

interface Edit {
  sessionId: string;
  /** The message that is edited. */
  modifyInfo: { id: string; order?: string | number; r?: MessageRoot; u?: MessageSender };
  /** The new kind of the message. `value` is what this kind's `build` takes. */
  messageType: string;
  value: unknown;
  at?: readonly Person[];
  quote?: QuoteDraft;
}

const NOT_ALLOWED = 31;
const FAILED: Rec = { res: { err_code: '-1', err_msg: '' } };

/** The item with its file's place on the server, or nothing when the file couldn't be sent. */
async function uploaded(item: ClientItem): Promise<ClientItem | undefined> {
  const { file, ...fields } = item;
  if (!(file instanceof File)) return item;
  const answer = await mainAction()?.file.sendFile({ file, onProgress: () => {} });
  const mid = text(answer?.fid);
  // The fields still hold the kind's key.
  return mid ? { ...fields, key: item.key, mid, md5: answer?.md5, url: answer?.url } : undefined;
}

/**
 * The edited message. It keeps the marks and reactions that others have added since the user began
 * to write.
 */
function bodyOf(edit: Edit, items: ClientItem[], mts: number, now?: MessageBody): MessageBody {
  const { modifyInfo, messageType, quote, at } = edit;
  const isQuoting = quote && messageType !== ondrel.MESSAGE_TYPE_QUOTE;
  return {
    dt: cliendDt2dt(items),
    r: { ...modifyInfo.r, ...pick(now?.r, 'pin'), type: messageType, mts },
    u: modifyInfo.u,
    ...(isQuoting && {
      rf: {
        srvMsgId: quote.serverId,
        srvRootMsgId: quote.srvRootMsgId,
        origtxt: { v: quote.origtxt },
        originJson: quote.originJson,
      },
    }),
    ...withOthersWords({ at: at && [...at], reactions: now?.reactions }),
  };
}

const editedAt = (msg: Pick<MessageBody, 'r'> | undefined): number => number(msg?.r?.mts);

/** The user may have edited the message on two devices within one second. */
const wordsOf = (msg: MessageBody): string => decodeHTML(messageFormat({ msg }).text);

/** Two edits of one second would look the same. */
function timeAfter(before: number): number {
  const now = getCurrTs();
  return now === before ? now + 1 : now;
}

/** Gives messages that were sent a new content. */
export function messageEditing(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { users, records, windows, changes, look, inTurn }: ChangeParts,
) {
  const { since, onNews } = freshAnswers();

  /**
   * Sends an edit. If an answer got lost, first looks whether the edit has arrived, and doesn't
   * write over an edit made elsewhere. Answers with what the message says then.
   */
  async function deliver(edit: Edit, items: ClientItem[], type: string, isOver: StillCounts) {
    const { sessionId, modifyInfo, messageType } = edit;
    const { id, order } = modifyInfo;
    const cli_msg_id = getCliId();
    const known = state.messageInfo.get(id)?.msg;
    const before = editedAt(known ?? modifyInfo);
    const time = timeAfter(before);
    let msg = bodyOf(edit, items, time, known);
    let isRewritten = changes.rewriting(id);
    let isNewest = io().login.isLoggedOn;

    const answer = await untilAnswered(async () => {
      if (!isNewest && !isOver()) {
        const found = await look({ sessionId, type, id });
        if (!found.msg) return found.answer;
        const writtenAt = editedAt(found.msg);
        if (writtenAt === time && wordsOf(found.msg) === wordsOf(msg)) {
          msg = found.msg;
          return found.answer;
        }
        if (writtenAt !== before || isRecall(found.msg)) return FAILED;
        msg = bodyOf(edit, items, time, found.msg);
      }
      if (isOver()) return FAILED;
      isNewest = false;
      isRewritten = changes.rewriting(id);
      return askTwice(() =>
        io().msg.GoEmojiReplyMsg({
          conv_type: type,
          object_id: sessionId,
          cli_msg_id,
          modify_msg_id: id,
          modify_msg_order: order,
          modify_msg_type: messageType,
          modify_msg_content: JSON.stringify(msg),
        }),
      );
    }, users.join());
    return { answer, msg, isRewritten };
  }

  return {
    /** Stops an edit of the message that isn't on the server yet. */
    endEdit: (id: string): void => onNews([], id),

    /** Answers whether the message was edited, and nothing when the user has ended the edit meanwhile. */
    async sendModifyMessage(edit: Edit): Promise<boolean | undefined> {
      const { sessionId, modifyInfo, messageType, value } = edit;
      const { id } = modifyInfo;
      const refuse = (key: string, fallback: string) =>
        showChangeError(getText(`messagePage.change.${key}`, fallback));
      const type = session.sessionInfo.get(sessionId)?.type;
      if (!type) return refuse('editNowhere', '会话数据异常，无法保存编辑。');

      const counts = users.join();
      const isEnded = since(id);
      const isOver = () => isEnded() || !counts();
      const built = compact(msgValue2ClientDt(messageType, value));
      const items = compact(await Promise.all(built.map(uploaded)));
      if (isOver()) return undefined;
      if (items.length < built.length) {
        return refuse('editPictures', '插图上传失败，请检查删减或重试。');
      }
      const { answer, msg, isRewritten } = await inTurn(id, () =>
        deliver(edit, items, type, isOver),
      );
      const code = codeOf(answer);
      if (!counts() || (code !== 0 && isEnded())) return undefined;
      if (code === NOT_ALLOWED) {
        return refuse('editForbidden', '消息编辑失败，可能缺少必要的权限等。');
      }
      if (code !== 0) return refuse('edit', '消息编辑失败！');
      if (isRewritten()) return true;
      const { reactions } = state.messageInfo.get(id)?.msg ?? msg;
      const edited = { ...msg, ...(reactions && { reactions }) };
      // Reported as read once more, since it says something else now.
      records.mergeMsgInfo(id, { type: messageType, msg: edited, isReadByUI: false });
      windows.updateSesMsg(sessionId, id, edited);
      return true;
    },
  };
}
