/*
 * Turns a message into the flat record that the main page's lists of mentions and of followed
 * people take, and hands it over there. The caller decides beforehand whether the sender is
 * followed and whether the user is mentioned; a message that is neither is never converted.
 */
import ondrel from 'ondrel';
import { messageFormat } from '../../shared/messages/summary';
import { mainAction } from '../../shared/page';
import type { MessageRecord } from '../../shared/types';
import { beginningOf } from '../../shared/values/beginning';
import { text } from '../../shared/values/read';
import { senderOf } from './senders';

/**
 * Both types are derived from mainAction, so a change to what addAtMeMsg accepts shows up here as
 * a type error.
 */
type TrainAction = NonNullable<ReturnType<typeof mainAction>>['msgTrain'];
type TrainMsgRecord = Parameters<TrainAction['addAtMeMsg']>[0];

/** A message as the lists of mentions and of followed people show it. */
function trainRecord(title: string, message: MessageRecord): TrainMsgRecord {
  const { msg, type, serverId = '', time } = message;
  // An empty or missing group id becomes '0', which marks a single conversation: '9' gives
  // issingle false and to_gid '9'.
  const groupId = message.groupId || '0';
  const isSingle = groupId === '0';
  const sessionType = isSingle ? ondrel.CONVERSATION_TYPE_SINGLE : ondrel.CONVERSATION_TYPE_GROUP;
  return {
    name: title,
    issingle: isSingle,
    to_gid: groupId,
    msg_type: type,
    svr_msg_id: serverId,
    content: beginningOf(messageFormat({ msg, sessionType }).text),
    msg_body: JSON.stringify(msg),
    from_name: msg.u?.n,
    from_uid: senderOf(message),
    send_time: text(time) ?? '',
    avatar: msg.u?.a,
    readstatus: '0',
    type: '0',
  };
}

interface Meant {
  isFollowed: boolean;
  mentionsMe: boolean;
}

/** Adds a message to the lists where the user looks for what concerns him. */
export function addToTrain(
  title: string,
  message: MessageRecord,
  { isFollowed, mentionsMe }: Meant,
): void {
  if (!isFollowed && !mentionsMe) return;
  const entry = trainRecord(title, message);
  // A message that meets both conditions goes into both lists, as the same entry. Without a main
  // page the calls do nothing.
  if (isFollowed) mainAction()?.msgTrain.addFollowMsg(entry);
  if (mentionsMe) mainAction()?.msgTrain.addAtMeMsg(entry);
}
