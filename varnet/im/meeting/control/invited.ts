import { getText } from '../../../shared/lang';
import { nameOf } from '../../../shared/records';
import type { ConferenceState, MeetingPerson } from '../../store/meetings';
import { CONFERENCE_MEDIA_VIDEO } from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';

export interface Invitation {
  inviter: MeetingPerson | null;
  name: string;
  /** The meeting's name. */
  title: string;
  /** The text behind the name. */
  hint: string;
}

/** What the user is told about an incoming call: who calls, and to what kind of meeting. */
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
