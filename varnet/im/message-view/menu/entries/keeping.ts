/*
 * These menu entries keep a message at hand or pass it on: collecting, sticking, marking,
 * postponing, forwarding to apps, searching the selected words and choosing several messages. Most
 * ask `kind.offers` whether the kind of message allows them, then hand the message to an action of
 * the store. Sticking first asks the user and reports the outcome, and marking depends on who made
 * the present mark.
 */
import { isResSuccess } from '../../../../shared/answers/answer';
import { getText } from '../../../../shared/lang';
import { loginText, mainAction } from '../../../../shared/page';
import { getSelectionTxt } from '../../../../shared/shared-utils';
import { confirmDialog } from '../../../../shared/widgets/dialogs';
import { requestTip } from '../../../../shared/widgets/request-tip';
import { store } from '../../../store';
import { forwardMsg2H5App } from '../../forward';
import { showAddDealLaterModal } from '../add-later';
import { type Entry, markOf, type Subject } from '../subject';

/**
 * The values of `action` that `pinMessage` is given. They are strings, although a mark stored on a
 * message may carry `action` as a number.
 */
const [MARK, UNMARK] = ['1', '0'];

/** Keeps the message on top of the group, for everybody. */
async function stick({ data, session }: Subject): Promise<void> {
  // A conversation without such a list counts as having nothing on top, which selects the question
  // about notifying the members instead of the one about replacing.
  const stuck = store.state.session.sessionInfo.get(session.id)?.stickMsgs ?? [];
  const answer = await confirmDialog({
    title: getText('messageMenu.stickTitle', '消息置顶'),
    content: stuck.length
      ? getText('messageMenu.stickInstead', '确定替换掉当前置顶消息吗？')
      : getText('messageMenu.stick', '确定为当前群成员置顶该消息并发送提醒吗？'),
  });
  // Anything but a clear yes ends here, before a request is made.
  if (answer !== 'enter') return;
  const { id, type } = session;
  const done = await store.action.message.stickMessage({
    conversation_id: id,
    conversation_type: type,
    message_ids: data.serverId,
  });
  requestTip.show(
    isResSuccess(done)
      ? { errMsg: getText('messageMenu.stuck', '置顶成功'), errStatus: 'success' }
      : { errMsg: getText('messageMenu.stickFailed', '置顶失败，请检查网络设置') },
  );
}

/** What is marked can be unmarked by whoever did it, and by those who lead the group. */
function mayMark(subject: Subject): boolean {
  // A message marked by user 5 isn't offered to user 1 unless he leads the group. An unmarked one
  // is open to everybody, so the other two conditions matter just for taking a mark away.
  const { isMarked, by } = markOf(subject);
  return !isMarked || subject.isManager || by === loginText('uid');
}

/**
 * Passes on these three parts of the body and leaves out whatever else it holds.
 */
const handed = ({ data: { msg } }: Subject) => ({ dt: msg.dt, r: msg.r, u: msg.u });

export const keeping: readonly Entry[] = [
  {
    key: 'collection',
    isOffered: ({ kind }) => kind.offers.includes('collection'),
    run: ({ data, session }) =>
      store.action.collection.addCollection({ sessionData: session, msgsData: [data] }),
  },
  { key: 'stick', isOffered: ({ isGroup }) => isGroup, run: stick },
  {
    key: 'pin',
    isOffered: mayMark,
    title: (subject) =>
      markOf(subject).isMarked
        ? getText('messageMenu.unmark', '取消标记')
        : getText('messageMenu.mark', '标记'),
    // Reverses the present state: a marked message sends "0", an unmarked one "1". The title asks
    // `markOf` too, so title and action follow one rule.
    run: (subject) =>
      store.action.message.pinMessage({
        sesId: subject.session.id,
        msgId: subject.data.serverId ?? '',
        action: markOf(subject).isMarked ? UNMARK : MARK,
      }),
  },
  {
    key: 'later',
    // Borrows the permission to quote, so a kind that can't be quoted can't be postponed either. A
    // message in the editor is excluded.
    isOffered: ({ kind, isInEdit }) => kind.offers.includes('quote') && !isInEdit,
    // `type` comes after the spread, so the type of the Subject wins over one in the data.
    run: ({ data, type, session }) => showAddDealLaterModal({ ...data, type }, session),
  },
  {
    key: 'forward2H5App',
    isOffered: ({ kind }) => kind.offers.includes('forward2H5App'),
    run: (subject) => forwardMsg2H5App(handed(subject)),
  },
  {
    key: 'quick',
    isOffered: ({ kind }) => kind.offers.includes('quick'),
    run: (subject) => store.action.additional.openQuickH5App([handed(subject)]),
  },
  {
    key: 'search',
    isOffered: getSelectionTxt,
    // Stands for as many menu items as the page supplies for the selected text, or for none while
    // the page has no main action.
    items: () => mainAction()?.mainInfo.getSearchMenus(getSelectionTxt()) ?? [],
  },
  {
    key: 'multi',
    isOffered: ({ kind }) => kind.offers.includes('multi'),
    run: ({ data, session }) => store.action.message.openMultiSelect(session.id, data.serverId),
  },
];
