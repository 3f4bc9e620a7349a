import type { PushDescriptor } from '../../types';
import { p2pNotice, protocol } from '../const';
import { noticeParse } from '../data-handle/msg-analysis';

const meetingNotice = (number: string): PushDescriptor => ({
  key: protocol.CMD_TRANSFER_NOTICE_ARRIVING,
  condition: (push) => {
    const notice = noticeParse(push);
    return notice.protocol === p2pNotice.CONFERENCE_PROTOCOL && notice.event === number;
  },
});

export const inviteNotice = meetingNotice(p2pNotice.CONFERENCE_EVENT_INVITE);
export const statusChangeNotice = meetingNotice(p2pNotice.CONFERENCE_EVENT_STATUS_CHANGE);
