/*
 * Puts a quote beside the editor's text, takes it away, and passes changes of the edited message
 * to the editor's owner. The quote itself lives in the shared editor state; setting or clearing it
 * is followed by core.changed. In a group, quoting also inserts a mention of the author into the
 * area.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { filterDtInvalidField, firstItem, messageFormat } from '../../../shared/messages';
import { loginText } from '../../../shared/page';
import { ownNameOf } from '../../../shared/records';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';
import { toast } from '../../../shared/widgets/toast';
import { store } from '../../store';
import type { MentionRequest, MessageEditorApi } from './api';
import type { EditorCore } from './core';
import { isMention } from './nodes';

type Quoting = Pick<
  MessageEditorApi,
  'setQuote' | 'clearQuote' | 'clearModifyInfo' | 'changeModifyInfo'
>;

function summaryOf(msg: MessageBody): string {
  const { text: summary } = messageFormat({ msg, hideCard: true });
  return summary || getText('messageEditor.unknownQuote', '[暂不支持引用的消息类型]');
}

/** Answering a message, and giving a sent one a new content. */
export function quoting(
  core: EditorCore,
  insertAt: (request: MentionRequest, record: boolean) => void,
): Quoting {
  const { area, sessionId, state } = core;

  /** In a group, the author hears of the answer. */
  function mentionAuthor({ uid, n }: NonNullable<MessageBody['u']>): void {
    const isGroup =
      store.state.session.sessionInfo.get(sessionId)?.type === ondrel.CONVERSATION_TYPE_GROUP;
    // Outside a group, without a uid, or for the user's own message there is nobody to mention.
    if (!isGroup || !uid || uid === loginText('uid')) return;
    const mentioned = [...area.getElementsByClassName('item-at')].filter(isMention);
    // Quoting the same author twice leaves one mention, also where the user had typed it by hand.
    if (mentioned.some(({ dataset }) => dataset.uid === uid)) return;
    insertAt({ uid, name: ownNameOf(uid, n) }, false);
  }

  return {
    setQuote({ serverId = '', msg }) {
      if (state.draftReading) return;
      // Without an open edit the left side is undefined, which never equals the default '' of a
      // missing serverId.
      if (state.modifyInfo?.id === serverId) {
        const content = getText('messageEditor.quoteItself', '不可以引用正编辑的目标消息自身。');
        toast.error({ content, duration: 3 });
        return;
      }
      const { u, r, dt } = msg;
      if (!u || !r || !dt) return console.warn('数据异常，无法引用。', serverId);
      // Comes after all the checks, so a refused quote leaves no mention behind in the text.
      mentionAuthor(u);
      const { srvRootMsgId, srvMsgId } = firstItem(msg, 'reference');
      state.set({
        quote: {
          serverId,
          srvRootMsgId: text(srvRootMsgId) || text(srvMsgId) || serverId,
          origtxt: `@${ownNameOf(u.uid, u.n)}：${summaryOf(msg)}`,
          originJson: JSON.stringify({ r, u, dt: filterDtInvalidField(dt) }),
        },
      });
      core.changed();
      core.caret.focus();
    },

    clearQuote(after) {
      state.set({ quote: null });
      core.changed();
      after?.();
    },

    clearModifyInfo() {
      // The owner hears of it while state.modifyInfo still holds the old edit; the state is
      // emptied after that.
      core.owner().onModifyInfoChange?.(null);
      state.set({ modifyInfo: null });
      core.draft.saveSoon();
    },

    changeModifyInfo: (info) => core.owner().onModifyInfoChange?.(info),
  };
}
