/*
 * Defines what can be done with ticked messages: the buttons of the bar and the entries of its
 * menu. The bar passes a `Selection` to an action's `run`, which ends the selection once the work
 * has succeeded, or at once where no answer is awaited. After a failure or a refusal the ticks
 * stay, so the user can try again. The lists are functions, so their texts are looked up at each
 * call.
 */
import { fromHere } from '../../../shared/answers/here';
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { kindOf } from '../../../shared/messages';
import type { MessageRecord, SessionRecord } from '../../../shared/types';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { toast } from '../../../shared/widgets/toast';
import { forwardMsg2H5App } from '../../message-view/forward';
import { forwardMessage } from '../../pickers';
import { ExportRecords } from '../../records/export';
import { asSent, buildCombineMessage, type MergedRecord, sizeOf, titleOf } from '../../send/merged';
import { store } from '../../store';
import { typeOf } from './chosen';
import { saveFiles } from './saving';

export interface Selection {
  session: Readonly<SessionRecord>;
  messages: readonly Readonly<MessageRecord>[];
  /** Leaves the selection; the editor comes back. */
  end(): void;
}

export interface BarAction {
  key: string;
  title: string;
  hint: string;
  /** Whether the action is possible here; absent if it always is. */
  isShown?(): boolean;
  /** Absent where any message will do. */
  isMeant?(message: Readonly<MessageRecord>): boolean;
  /**
   * A button passes only the messages that `isMeant` let through, while the menu passes all the
   * chosen ones. The callers ignore what is returned.
   */
  run(selection: Selection): unknown;
}

const MOST_BYTES = 102_400;
const SECONDS = 5;

/**
 * Builds one message out of all the bodies and measures it. A size of exactly 102,400 still
 * passes; at 102,401 the user sees an error and the result is undefined, on which the callers stop
 * with the ticks unchanged.
 */
function merged({ session, messages }: Selection): MergedRecord | undefined {
  const bodies = messages.map(({ msg }) => msg);
  const message = buildCombineMessage(titleOf(session), bodies);
  if (sizeOf(message) <= MOST_BYTES) return message;
  const content = getText('multiSelect.tooLarge', '合并转发消息量超过限制，请适当减少选择后重试。');
  toast.error({ content, duration: SECONDS });
  return undefined;
}

/**
 * Ends the selection when the action is done. Call it before waiting: the user may begin another
 * selection meanwhile, which then stays.
 */
function endIf({ end }: Selection): (isDone: unknown) => void {
  // Notes the place now, and the returned function compares it later. If the user has moved on in
  // between, even a successful action ends nothing.
  const isStillHere = fromHere();
  return (isDone) => {
    if (isDone && isStillHere()) end();
  };
}

const isQuick = (message: Readonly<MessageRecord>): boolean =>
  kindOf(typeOf(message)).offers.includes('quick');

/**
 * Deletes after a confirmation; any answer but 'enter' leaves the selection as it is. The ids are
 * read from the store by conversation once the user has answered, and not taken from the
 * `messages` passed in.
 */
async function remove({ session, end }: Selection): Promise<void> {
  const answer = await confirmDialog({
    title: getText('multiSelect.deleteTitle', '请确认'),
    content: getText('multiSelect.deleteAsk', '确定要删除选择的消息吗？'),
    btnType: 'danger',
  });
  if (answer !== 'enter') return;
  const { getMultiSelectMsgIds, addDelMsgIdsData } = store.action.message;
  const now = Date.now();
  // All ids share one time: a and b become { a: now, b: now }.
  const ids = getMultiSelectMsgIds(session.id).map((id) => [id, now] as const);
  // Nothing waits for this call, so the selection ends whatever comes of it.
  void addDelMsgIdsData(Object.fromEntries(ids));
  end();
}

export const barActions = (): BarAction[] => [
  {
    key: 'merged',
    title: getText('multiSelect.merged', '合并转发'),
    hint: getText('multiSelect.mergedHint', '合并转发选中消息'),
    run(selection) {
      const message = merged(selection);
      if (!message) return;
      const title = getText('multiSelect.merged', '合并转发');
      forwardMessage({ title, messages: [message], onCallback: endIf(selection) });
    },
  },
  {
    key: 'each',
    title: getText('multiSelect.each', '逐条转发'),
    hint: getText('multiSelect.each', '逐条转发'),
    // The bodies go on separately, so the size limit for a merged message isn't applied.
    run(selection) {
      forwardMessage({
        title: getText('multiSelect.each', '逐条转发'),
        messages: selection.messages.map(({ msg }) => msg),
        onCallback: endIf(selection),
      });
    },
  },
  {
    key: 'team',
    title: getText('multiSelect.team', '转到团队'),
    hint: getText('multiSelect.teamHint', '合并转发选中消息到团队的频道中'),
    async run(selection) {
      const message = merged(selection);
      // `endIf(selection)` is evaluated before the `await` in its argument, so the place is noted
      // before the waiting begins. Awaiting into a variable first and then calling `endIf` would
      // note it too late. The same order holds for collecting and saving.
      if (message) endIf(selection)(await forwardMsg2H5App(asSent(message)));
    },
  },
  {
    key: 'collect',
    title: getText('multiSelect.collect', '收藏'),
    hint: getText('multiSelect.collectHint', '收藏选中消息'),
    // With a card and a text ticked, only the text is collected, because the card's kind doesn't
    // offer it.
    isMeant: (message) => kindOf(typeOf(message)).offers.includes('collection'),
    async run(selection) {
      const { session: sessionData, messages: msgsData } = selection;
      endIf(selection)(await store.action.collection.addCollection({ sessionData, msgsData }));
    },
  },
  {
    key: 'quick',
    title: getText('multiSelect.quick', '快捷操作'),
    hint: getText('multiSelect.quickHint', '将消息转发到三方系统中'),
    isMeant: isQuick,
    run({ messages, end }) {
      // Only these three parts of each body are handed over.
      const handed = messages.map(({ msg: { dt, r, u } }) => ({ dt, r, u }));
      store.action.additional.openQuickH5App(handed);
      end();
    },
  },
];

/** The actions in the menu "more". */
export const moreActions = (): BarAction[] => [
  {
    key: 'export',
    title: getText('multiSelect.export', '导出'),
    hint: getText('multiSelect.exportHint', '将选中消息导出为PDF文件'),
    run({ session, messages, end }) {
      ExportRecords.open({ title: titleOf(session), msgs: messages });
      end();
    },
  },
  {
    key: 'save',
    title: getText('multiSelect.save', '保存'),
    hint: getText('multiSelect.saveHint', '保存选中消息中的文件'),
    isShown: () => zxFuns.isDesktop,
    async run(selection) {
      endIf(selection)(await saveFiles(selection.messages.map(({ msg }) => msg)));
    },
  },
  {
    key: 'delete',
    title: getText('multiSelect.delete', '删除'),
    hint: getText('multiSelect.deleteHint', '删除选中的消息'),
    run: remove,
  },
];
