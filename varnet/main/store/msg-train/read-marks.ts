import type { FollowedMessages } from './followed-messages';
import type { Mentions } from './mentions';
import type { TrainMsgRecord } from './records';
import type { Shortcuts } from './shortcuts';

/** Which messages have been read: those of a conversation, of a group, or single ones. */
interface ReadMark {
  sesId?: string;
  groupId?: string;
  msgId?: string;
  msgIds?: string[];
}

interface Neighbours {
  mentions: Pick<Mentions, 'atItemUpdate'>;
  followed: Pick<FollowedMessages, 'followItemUpdate'>;
}

/** Marks in the lists what was read elsewhere. */
export const readMarks = (items: Shortcuts, { mentions, followed }: Neighbours) => ({
  updateMsgTrainReadStatus: ({ sesId, groupId, msgId, msgIds }: ReadMark): void => {
    if (!sesId && !groupId && !msgId && !msgIds) return;
    const isRead = ({ svr_msg_id, to_gid, from_uid }: TrainMsgRecord): boolean =>
      sesId === (to_gid === '0' ? from_uid : to_gid) ||
      groupId === to_gid ||
      msgId === svr_msg_id ||
      (msgIds?.includes(svr_msg_id) ?? false);
    const marked = (one: TrainMsgRecord) => (isRead(one) ? { ...one, readstatus: '1' } : one);

    void mentions.atItemUpdate(items.item('at').list.map(marked));
    const page = items.item('follow').list;
    if (!page.datas.some(isRead)) return;
    items.setItemByKey('follow', { list: { ...page, datas: page.datas.map(marked) } });
    void followed.followItemUpdate();
  },
});
