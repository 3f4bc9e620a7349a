import { compact, pick } from 'lodash-es';
import ondrel from 'ondrel';
import { codeOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { cliendDt2dt, msgValue2ClientDt } from '../../../shared/messages';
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
import { text } from '../../../shared/values/read';
import { io } from '../io';
import type { States } from '../states';
import { type ChangeParts, withOthersWords } from './changes';
import { showChangeError } from './changes-errors';

interface Edit {
  sessionId: string;
  /** The message that is edited. */
  modifyInfo: { id: string; order?: string | number; r?: MessageRoot; u?: MessageSender };
  /** What it is now; its `value` as the kind's `build` takes it. */
  messageType: string;
  value: unknown;
  at?: readonly Person[];
  quote?: QuoteDraft;
}

const NOT_ALLOWED = 31;

/** The item with its file's place on the server, or nothing when the file couldn't be sent. */
async function uploaded(item: ClientItem): Promise<ClientItem | undefined> {
  const { file, ...fields } = item;
  if (!(file instanceof File)) return item;
  const answer = await mainAction()?.file.sendFile({ file, onProgress: () => {} });
  const mid = text(answer?.fid);
  // The fields still hold the kind's key.
  return mid ? { ...fields, key: item.key, mid, md5: answer?.md5, url: answer?.url } : undefined;
}

/** What others have done with the message since the user began to write stays: marks and reactions. */
function bodyOf(edit: Edit, items: ClientItem[], now: MessageBody | undefined): MessageBody {
  const { modifyInfo, messageType, quote, at } = edit;
  const isQuoting = quote && messageType !== ondrel.MESSAGE_TYPE_QUOTE;
  return {
    dt: cliendDt2dt(items),
    r: { ...modifyInfo.r, ...pick(now?.r, 'pin'), type: messageType, mts: getCurrTs() },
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

/** Gives messages that were sent a new content. */
export function messageEditing(
  { message: state, session }: Pick<States, 'message' | 'session'>,
  { records, windows, changes }: ChangeParts,
) {
  return {
    /** Answers whether the message says so now; else what was written is still the user's to keep. */
    async sendModifyMessage(edit: Edit): Promise<boolean> {
      const { sessionId, modifyInfo, messageType, value } = edit;
      const { id } = modifyInfo;
      const refuse = (key: string, fallback: string) =>
        showChangeError(getText(`messagePage.change.${key}`, fallback));
      const type = session.sessionInfo.get(sessionId)?.type;
      if (!type) return refuse('editNowhere', '会话数据异常，无法保存编辑。');

      const built = compact(msgValue2ClientDt(messageType, value));
      const items = compact(await Promise.all(built.map(uploaded)));
      if (items.length < built.length) {
        return refuse('editPictures', '插图上传失败，请检查删减或重试。');
      }
      const msg = bodyOf(edit, items, state.messageInfo.get(id)?.msg);
      const isRewritten = changes.rewriting(id);
      const answer = await io().msg.GoEmojiReplyMsg({
        conv_type: type,
        object_id: sessionId,
        cli_msg_id: getCliId(),
        modify_msg_id: id,
        modify_msg_order: modifyInfo.order,
        modify_msg_type: messageType,
        modify_msg_content: JSON.stringify(msg),
      });
      const code = codeOf(answer);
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
