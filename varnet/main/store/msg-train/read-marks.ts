import type { MessageBody } from '../../../shared/types';
import type { FollowedMessages } from './followed-messages';
import type { Mentions } from './mentions';
import { shown, type TrainMsgRecord } from './records';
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

/** Changes in the lists what was read elsewhere, or says something else since. */
export function readMarks(items: Shortcuts, { mentions, followed }: Neighbours) {
  function change(isMeant: (one: TrainMsgRecord) => boolean, fields: Partial<TrainMsgRecord>) {
    const changed = (one: TrainMsgRecord) => (isMeant(one) ? { ...one, ...fields } : one);
    void mentions.atItemUpdate(items.item('at').list.map(changed));
    const page = items.item('follow').list;
    if (!page.datas.some(isMeant)) return;
    items.setItemByKey('follow', { list: { ...page, datas: page.datas.map(changed) } });
    void followed.followItemUpdate();
  }

  return {
    updateMsgTrainReadStatus: ({ sesId, groupId, msgId, msgIds }: ReadMark): void => {
      if (!sesId && !groupId && !msgId && !msgIds) return;
      const isRead = ({ svr_msg_id, to_gid, from_uid }: TrainMsgRecord): boolean =>
        sesId === (to_gid === '0' ? from_uid : to_gid) ||
        groupId === to_gid ||
        msgId === svr_msg_id ||
        (msgIds?.includes(svr_msg_id) ?? false);
      change(isRead, { readstatus: '1' });
    },

    /** A message was edited or recalled. */
    updateMsgTrainWords: (id: string, msg: MessageBody): void => {
      const isMeant = ({ svr_msg_id }: TrainMsgRecord): boolean => svr_msg_id === id;
      const known = [...items.item('at').list, ...items.item('follow').list.datas];
      if (known.some(isMeant)) change(isMeant, shown(msg));
    },
  };
}
