/*
 * Lists messages that got emoji reactions: one row for each message, and below its text a line for
 * each emoji with the people who chose it. The list is handed to TrainPanel whole, without onEnd
 * or isLoading, so there is neither paging nor a spinner here. The only request that starts from
 * this panel is the retry.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { comma } from '../../../shared/lang/punctuation';
import { decodeHTML } from '../../../shared/messages/html';
import { nameOf } from '../../../shared/records';
import type { Reaction } from '../../../shared/types';
import { formatingMsg } from '../../favourites/preview';
import { store } from '../../store';
import { type ItemOf, trainActions } from './items';
import { noneOf, TrainPanel } from './panel';
import { TrainRow, timeOf } from './row';

type Reply = ItemOf<'emoji'>['list'][number];

/**
 * The code is what stands between the brackets: "[smile]" gives "smile". Text without brackets, or
 * no emoji at all, gives "Err". A code that emoInfo has no picture for is written out in brackets
 * instead.
 */
function ReactionLine({ emoji = '', users = [] }: Reaction) {
  const code = /^\[(.+)\]$/.exec(emoji)?.[1] ?? 'Err';
  const url = store.state.emo.emoInfo[code]?.url;
  // A user without any usable name still takes a place in the line, so the number of names matches
  // the number of users.
  const names = users.map(({ uid, name }) => nameOf(uid, name) || 'err');
  return (
    <div className="train-emoji">
      {url ? <img src={url} alt={`[${code}]`} title={code} /> : <span title={code}>[{code}]</span>}
      {names.join(comma())}
    </div>
  );
}

function ReplyRow({ reply }: { reply: Reply }) {
  const { to_gid, to_uid, svr_msg_id, name = '', update_time, json, text = '' } = reply;
  // The id is a string, and "0" means that there is no group. With to_gid "0" and to_uid "57" a
  // click opens the single chat 57; with to_gid "8" it opens group 8. A plain truth test would not
  // do, since "0" is truthy.
  const isOfGroup = to_gid !== '0';
  return (
    <TrainRow
      place={{
        type: isOfGroup ? ondrel.CONVERSATION_TYPE_GROUP : ondrel.CONVERSATION_TYPE_SINGLE,
        sessionId: isOfGroup ? to_gid : to_uid,
        serverId: svr_msg_id,
      }}
    >
      <div className="train-name">
        <span className="one-line" title={getText('msgTrain.fromSession', '来自会话：') + name}>
          {getText('msgTrain.from', '来自：')}
          {name}
        </span>
        <time>{timeOf(update_time)}</time>
      </div>
      <p title={decodeHTML(text)}>
        {formatingMsg({
          msg_type: json?.r?.type ?? '',
          msg_content: json ?? {},
          msgTxt: text,
          count: 1,
        })}
      </p>
      {json?.reactions?.map((reaction) => (
        <ReactionLine key={reaction.emoji} {...reaction} />
      ))}
    </TrainRow>
  );
}

export const EmojiReplies = ({ item }: { item: ItemOf<'emoji'> }) => (
  <TrainPanel
    title={getText('msgTrain.replies', '我收到的表情回复')}
    hasFailed={item.hasFailed}
    retry={() => trainActions()?.emojiItemUpdate()}
    none={noneOf(getText('msgTrain.repliesName', '最近7天收到表情回复'))}
    end={getText('msgTrain.sevenDaysReplies', '仅支持查看最近7天收到的表情回复')}
    rows={item.list.map((reply) => <ReplyRow key={reply.svr_msg_id} reply={reply} />)}
  />
);
