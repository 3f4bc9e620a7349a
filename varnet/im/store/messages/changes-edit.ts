import { compact, pick } from 'lodash-es';
import { action } from 'mobx';
import ondrel from 'ondrel';
import { codeOf } from '../../../shared/answers/answer';
import type { StillCounts } from '../../../shared/answers/latest';
import { getText } from '../../../shared/lang';
import { cliendDt2dt, dt2cliendDt, msgValue2ClientDt } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getCliId, getCurrTs } from '../../../shared/shared-utils';
import type {
  ClientItem,
  MessageBody,
  MessageRoot,
  MessageSender,
  Person,
  QuoteDraft,
  WireItem,
} from '../../../shared/types';
import { type Rec, text } from '../../../shared/values/read';
import { askTwice } from '../ask-twice';
import { io } from '../io';
import type { States } from '../states';
import { type ChangeParts, withOthersWords } from './changes';
import { showChangeError } from './changes-errors';
import { editedAt, isRecall, saysSame } from './records';
import type { Edit } from './state';
import { untilAnswered } from './until-answered';

interface EditRequest {
  sessionId: string;
  /** The message that is edited, as it was when the user began. */
  modifyInfo: {
    id: string;
    order?: string | number;
    r?: MessageRoot;
    u?: MessageSender;
    /** Given where he began with words that were still on their way. */
    replaces?: readonly number[];
  };
  /** The new kind of the message. `value` is what this kind's `build` takes. */
  messageType: string;
  value: unknown;
  at?: readonly Person[];
  quote?: QuoteDraft;
}

const NOT_ALLOWED = 31;
const FAILED: Rec = { res: { err_code: '-1', err_msg: '' } };
const DONE: Rec = { res: { err_code: '0', err_msg: '' } };

/** The item with its file's place on the server, or nothing when the file couldn't be sent. */
async function uploaded(item: ClientItem): Promise<ClientItem | undefined> {
  const { file, ...fields } = item;
  if (!(file instanceof File)) return item;
  const answer = await mainAction()?.file.sendFile({ file, onProgress: () => {} });
  const mid = text(answer?.fid);
  // The fields still hold the kind's key.
  return mid ? { ...fields, key: item.key, mid, md5: answer?.md5, url: answer?.url } : undefined;
}

/** Two versions of one second would look the same. */
const timeAfter = (versions: readonly number[]): number =>
  Math.max(getCurrTs(), ...versions.map((time) => time + 1));

function writtenIn(request: EditRequest, mts: number): MessageBody {
  const { modifyInfo, messageType, value, quote, at } = request;
  const isQuoting = quote && messageType !== ondrel.MESSAGE_TYPE_QUOTE;
  return {
    dt: cliendDt2dt(msgValue2ClientDt(messageType, value)),
    r: { ...modifyInfo.r, type: messageType, mts },
    u: modifyInfo.u,
    ...(isQuoting && {
      rf: {
        srvMsgId: quote.serverId,
        srvRootMsgId: quote.srvRootMsgId,
        origtxt: { v: quote.origtxt },
        originJson: quote.originJson,
      },
    }),
    ...withOthersWords({ at: at && [...at] }),
  };
}

/** The edited message. It keeps the marks and reactions that others have added. */
const bodyOf = ({ msg }: Edit, dt: WireItem[], now: MessageBody): MessageBody => ({
  ...msg,
  dt,
  r: { ...msg.r, ...pick(now.r, 'pin') },
  ...withOthersWords({ at: msg.at, reactions: now.reactions }),
});

/**
 * Gives messages that were sent a new content. Until the server has it, an edit lies beside its message. It is sent as
 * long as it lies there: not when the user has cancelled it, has written a newer one or takes the message back.
 */
export function messageEditing(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { users, records, windows, changes, look, inTurn }: ChangeParts,
) {
  const put = action((edit: Edit): void => void state.edits.set(edit.id, edit));
  const dropEdit = action((id: string): void => void state.edits.delete(id));

  /** Sends an edit, unless the message was changed elsewhere meanwhile. Answers with what the message says then. */
  async function deliver(edit: Edit, dt: WireItem[], isWanted: StillCounts) {
    const { sessionId, type, id, order, replaces } = edit;
    const cli_msg_id = getCliId();
    let now = state.messageInfo.get(id)?.msg;
    let isNewest = now !== undefined && io().login.isLoggedOn;
    let msg = edit.msg;
    let isRewritten = changes.rewriting(id);
    /** A notice may tell of the edit when its answer gets lost, and others of what came after it. */
    let hasArrived = false;
    const stopHearing = changes.onChange((changed, told) => {
      hasArrived ||= changed === id && saysSame(told, edit.msg);
    });

    const answer = await untilAnswered(async () => {
      if (!isNewest && isWanted()) {
        const found = await look(edit);
        if (!found.msg) return found.answer;
        now = found.msg;
      }
      isNewest = false;
      if (!now || !isWanted()) return FAILED;
      if (hasArrived || saysSame(now, edit.msg)) {
        msg = now;
        return DONE;
      }
      if (isRecall(now) || !replaces.includes(editedAt(now))) return FAILED;
      msg = bodyOf(edit, dt, now);
      isRewritten = changes.rewriting(id);
      const request = {
        conv_type: type,
        object_id: sessionId,
        cli_msg_id,
        modify_msg_id: id,
        modify_msg_order: order,
        modify_msg_type: text(msg.r?.type),
        modify_msg_content: JSON.stringify(msg),
      };
      // Before it is repeated, the message is looked at if it has changed.
      return askTwice(async () =>
        isWanted() && !isRewritten() ? io().msg.GoEmojiReplyMsg(request) : FAILED,
      );
    }, isWanted).finally(stopHearing);
    return { answer, msg, isRewritten };
  }

  const accept = action((edit: Edit, msg: MessageBody, isRewritten: boolean): void => {
    const { sessionId, id } = edit;
    if (state.edits.get(id) === edit) state.edits.delete(id);
    const now = state.messageInfo.get(id)?.msg ?? msg;
    if (isRewritten || isRecall(now)) return;
    const { reactions } = now;
    const edited = { ...msg, ...(reactions && { reactions }) };
    // Reported as read once more, since it says something else now, maybe with another picture.
    const news = { isReadByUI: false, url: undefined };
    records.mergeMsgInfo(id, { type: text(msg.r?.type), msg: edited, ...news });
    windows.updateSesMsg(sessionId, id, edited);
  });

  async function save(edit: Edit): Promise<boolean | undefined> {
    const { id } = edit;
    const counts = users.join();
    const isWanted = () => counts() && state.edits.get(id) === edit;
    const refuse = (key: string, fallback: string) => {
      put({ ...edit, stage: 'refused' });
      return showChangeError(getText(`messagePage.change.${key}`, fallback));
    };
    put(edit);
    const items = dt2cliendDt(edit.msg.dt);
    const sent = compact(await Promise.all(items.map(uploaded)));
    if (!isWanted()) return undefined;
    if (sent.length < items.length) {
      return refuse('editPictures', '插图上传失败，请检查删减或重试。');
    }
    const { answer, msg, isRewritten } = await inTurn(id, () =>
      deliver(edit, cliendDt2dt(sent), isWanted),
    );
    const code = codeOf(answer);
    if (counts() && code === 0) {
      accept(edit, msg, isRewritten());
      return true;
    }
    if (!isWanted()) return undefined;
    if (code === NOT_ALLOWED) {
      return refuse('editForbidden', '消息编辑失败，可能缺少必要的权限等。');
    }
    return refuse('edit', '消息编辑失败！');
  }

  return {
    /** Answers whether the message was edited, and nothing when the user has decided otherwise meanwhile. */
    async sendModifyMessage(request: EditRequest): Promise<boolean | undefined> {
      const { sessionId, modifyInfo } = request;
      const { id, order, r, replaces = [editedAt({ r })] } = modifyInfo;
      const type = session.sessionInfo.get(sessionId)?.type;
      if (!type) {
        const told = getText('messagePage.change.editNowhere', '会话数据异常，无法保存编辑。');
        return showChangeError(told);
      }
      const msg = writtenIn(request, timeAfter(replaces));
      return save({ sessionId, type, id, order, msg, replaces, stage: 'underway' });
    },

    /** Sends a refused edit again. The user has seen what the message says now. */
    async retryEdit(id: string): Promise<void> {
      const edit = state.edits.get(id);
      if (edit?.stage !== 'refused') return;
      const replaces = [editedAt(state.messageInfo.get(id)?.msg)];
      const r = { ...edit.msg.r, mts: timeAfter(replaces) };
      await save({ ...edit, replaces, msg: { ...edit.msg, r }, stage: 'underway' });
    },

    dropEdit,
  };
}
