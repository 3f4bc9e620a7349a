/*
 * Draws two panels from the same kind of row: messages with an @, split into two tabs, and
 * messages from people the user follows. The first gets its list whole, the second page by page.
 * MessageRow decides where a click leads and reports the message as read, while the panels differ
 * in their texts, their requests and the row menu.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { type ItemOf, nameOf, trainActions } from './items';
import { noneOf, TrainPanel } from './panel';
import { Sender, TrainRow, timeOf } from './row';

/**
 * Taken from the @ list but used for the followed one too, so the records of both have to keep
 * these fields.
 */
type Message = ItemOf<'at'>['list'][number];

/**
 * The id is a string, so it is compared with "0"; as a truth value "0" would count as a group.
 */
const isOfGroup = ({ to_gid }: Message): boolean => to_gid !== '0';

/** A message in a group, or between two people. */
const placeOf = (message: Message) => ({
  type: isOfGroup(message) ? ondrel.CONVERSATION_TYPE_GROUP : ondrel.CONVERSATION_TYPE_SINGLE,
  sessionId: isOfGroup(message) ? message.to_gid : message.from_uid,
  serverId: message.svr_msg_id,
});

interface MessageRowProps {
  message: Message;
  /**
   * Borrowed from TrainRow, so that a change of its menu type shows up here at compile time.
   */
  menu?: Parameters<typeof TrainRow>[0]['menu'];
}

/**
 * A readstatus of 0, "0" or undefined counts as unread, "1" as read. TrainRow calls onOpen after
 * it has gone to the message, and within the same guard against double clicks, so a double click
 * reports the message once. An empty `text` falls back to `content`.
 */
const MessageRow = ({ message, menu }: MessageRowProps) => (
  <TrainRow
    place={placeOf(message)}
    isUnread={!Number(message.readstatus)}
    from={isOfGroup(message) ? message.name : undefined}
    menu={menu}
    onOpen={() => trainActions()?.updateMsgTrainReadStatus({ msgId: message.svr_msg_id })}
  >
    <Sender
      uid={message.from_uid}
      name={message.from_name}
      avatar={message.avatar}
      time={<time>{timeOf(message.send_time)}</time>}
      text={message.text || message.content}
    />
  </TrainRow>
);

export function Mentions({ item }: { item: ItemOf<'at'> }) {
  const isMine = item.type === 'atMe';
  // Tab keys arrive as string or number, so onTab narrows them: whatever isn't "atMe" counts as
  // "atOthers". The retry sets the current type once more to load the same tab.
  return (
    <TrainPanel
      title={nameOf(item)}
      tabs={[
        { key: 'atMe', name: getText('msgTrain.atMe', '@我的') },
        { key: 'atOthers', name: getText('msgTrain.atOthers', '我@其他人的') },
      ]}
      current={item.type}
      onTab={(key) => trainActions()?.setAtType(key === 'atMe' ? 'atMe' : 'atOthers')}
      isLoading={item.loading}
      hasFailed={item.hasFailed}
      retry={() => trainActions()?.setAtType(item.type)}
      none={
        isMine
          ? getText('msgTrain.noneAtMe', '最近7天没有@我的消息')
          : getText('msgTrain.noneAtOthers', '最近7天没有我@其他人的消息')
      }
      busy={
        isMine
          ? getText('msgTrain.loadingAtMe', '正在加载最近7天“@我的”消息...')
          : getText('msgTrain.loadingAtOthers', '正在加载最近7天“我@其他人的”消息...')
      }
      end={getText('msgTrain.sevenDays', '仅支持查看最近7天的消息')}
      rows={item.list.map((message) => <MessageRow key={message.svr_msg_id} message={message} />)}
    />
  );
}

export function Followed({ item }: { item: ItemOf<'follow'> }) {
  const { datas, noMore, loading } = item.list;
  // The id of the last row is where the next page begins. An empty list has no such row, and then
  // no further page is asked for.
  const last = datas.at(-1);
  // The entry stops following the sender, so it concerns more than the message it was opened on.
  const menuOf = ({ from_uid }: Message) => [
    [
      {
        title: getText('msgTrain.unfollow', '取消关注'),
        onClick: () => void trainActions()?.setFollow('del', from_uid),
      },
    ],
  ];
  return (
    <TrainPanel
      title={nameOf(item)}
      isLoading={loading}
      hasFailed={item.hasFailed}
      retry={() => trainActions()?.getFollowMsgList()}
      none={noneOf(getText('msgTrain.followed', '最近7天的特别关注'))}
      end={getText('msgTrain.sevenDays', '仅支持查看最近7天的消息')}
      onEnd={() =>
        noMore || !last
          ? undefined
          : trainActions()?.getFollowMsgList({ search_after: last.svr_msg_id })
      }
      rows={datas.map((message) => (
        <MessageRow key={message.svr_msg_id} message={message} menu={() => menuOf(message)} />
      ))}
    />
  );
}
