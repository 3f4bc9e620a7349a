import { getText } from '../../../shared/lang';
import { nameOf } from '../../../shared/records';
import type { ConferenceState, MeetingPerson } from '../../store/meetings';
import { CONFERENCE_MEDIA_VIDEO } from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';

export interface Invitation {
  inviter: MeetingPerson | null;
  name: string;
  /** What the meeting is called. */
  title: string;
  /** Stands behind the name. */
  hint: string;
}

/** How the user is told who calls, and to what. */
export function invitationIn({ users, creatorInfo, media }: ConferenceState): Invitation {
  const own = users.find(({ uid }) => uid === getCurrUid());
  const inviter = own?.inviter_info ?? creatorInfo;
  const isVideo = media === CONFERENCE_MEDIA_VIDEO;
  return {
    inviter,
    name: nameOf(inviter?.uid, inviter?.name),
    title: isVideo
      ? getText('conference.videoMeeting', '视频会议')
      : getText('conference.audioMeeting', '语音会议'),
    hint: isVideo
      ? getText('conference.inviterHintVideo', '邀请你加入会议...')
      : getText('conference.inviterHint', '邀请你加入会议...'),
  };
}
