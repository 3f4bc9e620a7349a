/*
 * These menu entries take a message back, edit it, lead to it in its conversation or delete it.
 * Both `isOffered` and `run` work from one Subject, the first when the menu is built and the
 * second on a click. `recall` and `recallv` share `recall()` and shut each other out: the first is
 * for one's own message, the second for a manager facing somebody else's, and it asks before it
 * acts.
 */
import { getText } from '../../../../shared/lang';
import { kinds } from '../../../../shared/messages';
import { bus } from '../../../../shared/page';
import { im } from '../../../../shared/page/event-names';
import { getCliId } from '../../../../shared/shared-utils';
import { confirmDialog } from '../../../../shared/widgets/dialogs';
import { store } from '../../../store';
import { voicePlayers } from '../../voice/players';
import { reedit } from '../reedit';
import type { Entry, Subject } from '../subject';

/** For how long a message can still be changed. Whoever leads a group may recall at any time. */
const CHANGEABLE_S = 86_400;

/**
 * The limit is inclusive: an own message of 86,400 seconds can still be changed, one of 86,401
 * can't. In the conversation with oneself the age doesn't count.
 */
const isChangeable = ({ isOwn, isToSelf, age }: Subject): boolean =>
  isOwn && (isToSelf || age <= CHANGEABLE_S);

function recall({ data, session }: Subject): void {
  void store.action.message.recallMessage({
    object_id: session.id,
    conv_type: session.type,
    cli_msg_id: getCliId(),
    modify_msg_id: data.serverId,
    modify_msg_order: data.msgOrder,
    msg: data.msg,
  });
}

async function recallOthers(subject: Subject): Promise<void> {
  const answer = await confirmDialog({
    title: getText('messageMenu.recallTitle', '确定撤回吗'),
    content: getText('messageMenu.recall', '撤回后，群成员均看不到此消息。'),
    btnType: 'danger',
  });
  if (answer === 'enter') recall(subject);
}

/** On this computer alone. */
async function remove({ data }: Subject): Promise<void> {
  const answer = await confirmDialog({
    title: getText('messageMenu.deleteTitle', '请确认'),
    content: getText('messageMenu.delete', '确定要删除该消息吗？'),
    btnType: 'danger',
  });
  // Without a `serverId` nothing happens even after a yes, because the id is the key under which
  // the deletion is noted.
  if (answer !== 'enter' || !data.serverId) return;
  void store.action.message.addDelMsgIdsData({ [data.serverId]: Date.now() });
  voicePlayers.endByMid(kinds.voice.read(data.msg).mid);
}

/** Shows the message in its conversation. */
function goThere({ data, session }: Subject): void {
  const { id: sessionId, type } = session;
  bus()?.emit(im.createSession, { type, sessionId, serverId: data.serverId, _by: 'search' });
  bus()?.emit('closeChatRecord');
}

export const changing: readonly Entry[] = [
  {
    key: 'recall',
    // A manager's own message has no age limit, for others `isChangeable` decides. After two days
    // a manager can still recall what he sent, while a member no longer can.
    isOffered: (subject) =>
      subject.kind.offers.includes('recall') &&
      (subject.isManager ? subject.isOwn : isChangeable(subject)),
    run: recall,
  },
  {
    key: 'recallv',
    isOffered: ({ kind, isManager, isOwn }) =>
      kind.offers.includes('recall') && isManager && !isOwn,
    run: recallOthers,
  },
  {
    key: 'reedit',
    // Leading the group doesn't lift the limit here, unlike for `recall`. Being offered isn't yet
    // a permission: `reedit` has stricter rules of its own and may answer with a tip.
    isOffered: (subject) => subject.kind.offers.includes('reedit') && isChangeable(subject),
    run: reedit,
  },
  {
    key: 'goSesMsg',
    isOffered: ({ data }) => data.isChatRecord,
    title: () => getText('messageMenu.context', '查看上下文'),
    run: goThere,
  },
  { key: 'delete', isOffered: () => true, run: remove },
];
