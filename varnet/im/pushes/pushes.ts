/*
 * Connects the server's notices with the code that acts on them, for as long as the user is logged
 * in. A new message is boiled down to its conversation, type and id and goes to the catch-up,
 * while changes, read states and settings go to listeners of their own. The catch-up and the
 * session changes are started before the first listener is added, and the function handed back
 * ends them again.
 */
import ondrel from 'ondrel';
import type { NoticeOn } from 'relvo';
import { readBody } from '../../shared/messages/body';
import { kinds } from '../../shared/messages/kinds';
import { loginText } from '../../shared/page';
import { type Rec, text } from '../../shared/values/read';
import { closeFarewells } from '../farewells';
import { isRealId } from '../store/ids';
import { io } from '../store/io';
import { stopAnnouncing } from './announce';
import { catchUp } from './catch-up';
import { changeGroup } from './group-notices';
import { changeMessage } from './message-changes';
import { otherMessagePass } from './pass-through';
import { readStatus, readStatusGroup, sessionChanges } from './read-states';
import { changeSettings, SYSTEM_APP } from './setting-changes';

const {
  CONVERSATION_TYPE_SINGLE: SINGLE,
  CONVERSATION_TYPE_GROUP: GROUP,
  CONVERSATION_TYPE_APP: APP,
} = ondrel;

/** The other person in a chat of two. */
const peerOf = ({ from_uid, to_uid }: Rec): unknown =>
  text(from_uid) === loginText('uid') ? to_uid : from_uid;

/** Hears all that the server tells of messages while the user is logged in. Answers how to stop. */
export function listenToPushes(): () => void {
  const roads = catchUp();
  const changes = sessionChanges();

  const onMessage = (type: string, conversationOf: (push: Rec) => unknown) => (push: Rec) => {
    // A push without a conversation or a real id stops here, as does one from SYSTEM_APP, whose
    // notices still reach the other two listeners of application.ToMsgNotice.
    const [sessionId, id] = [text(conversationOf(push)), text(push.srv_msg_id)];
    if (!sessionId || !isRealId(id) || sessionId === SYSTEM_APP) return;
    const { event, sender } = kinds.tip.read(readBody(push.push_msg));
    const isOwnGroup = event === 'create' && sender?.uid === loginText('uid');
    void roads.announce({ sessionId, type, id, opens: isOwnGroup });
  };

  const { single, group, application, sessionList, msg } = io();
  const heard: [NoticeOn, (push: Rec) => void][] = [
    [single.ToMsgNotice, onMessage(SINGLE, peerOf)],
    [group.ToMsgNotice, onMessage(GROUP, ({ from_group_id }) => from_group_id)],
    [group.ToOtherNotice, changeGroup],
    [application.ToMsgNotice, onMessage(APP, ({ from_app_id }) => from_app_id)],
    [application.ToMsgNotice, changeSettings],
    [application.ToMsgNotice, changeMessage],
    [sessionList.ToUpdateSessionRead, changes.onChange],
    [single.ToMsgReadStatusNotice, readStatus],
    [group.ToMsgReadStatusNotice, readStatusGroup],
    [msg.ToTransferNoticeArriving, otherMessagePass],
  ];
  // off needs the key that on returned, so the two are bound together in one closure.
  const stops = heard.map(([event, listener]) => {
    const key = event.on(listener);
    return () => event.off(key);
  });

  return () => {
    // The listeners go first, so that no push reaches changes or roads after they have been
    // stopped.
    for (const stop of stops) stop();
    changes.stop();
    roads.stop();
    stopAnnouncing();
    closeFarewells();
  };
}
