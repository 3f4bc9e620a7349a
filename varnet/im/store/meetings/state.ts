import { guardState } from '../../../shared/state';

export interface MeetingPerson {
  uid: string;
  name?: string;
  avatar_url?: string;
}

/** Somebody in a meeting, as the server tells it. Codes stand in `control/constants`. */
export interface Participant extends MeetingPerson {
  avatar?: string;
  /** The room that this person is in. */
  room_id?: string;
  /** Of microphone and camera; also the id of the media element. */
  stream_id?: string;
  status?: string;
  /** "1" creator, "2" invited. */
  type?: string;
  /** The kind of device on which this person takes part; "0" while on none. */
  dev_type?: string;
  mic?: string;
  camera?: string;
  screen?: string;
  screen_stream_id?: string;
  inviter?: string;
  inviter_info?: MeetingPerson;
  /** This person's client didn't know what the creator asked it to do. */
  isLowVersion?: boolean;
}

/** What holds while there is no meeting. */
export const NO_MEETING = {
  /** The meeting's window is open. */
  isStart: false,
  /** A popup or a meeting occupies this client. */
  receive: false,
  roomId: null as string | null,
  roomStatus: '0',
  /** The outcome for this client. */
  conferenceStatus: '0',
  media: '1',
  /** "0" for a meeting of two. */
  groupId: '0',
  /** The conversation that is told of the outcome. */
  sessionId: null as string | null,
  creatorInfo: null as MeetingPerson | null,
  users: [] as readonly Participant[],
  speakerUid: null as string | null,
  /** The speaker was chosen, or somebody shares a screen: the view doesn't follow who talks. */
  speakerUidLock: false,
  /** When the meeting began, by the server's clock in seconds; 0 before anyone answered. */
  startTime: 0,
  durationSeconds: 0,
  /** The others can't be heard. */
  muted: false,
  /** The others get this client's microphone and camera. */
  publishing: false,
  pushAudio: false,
  pushVideo: false,
  pushScreen: false,
};

export type Meeting = typeof NO_MEETING;

/** The one meeting that the page may have. */
export class ConferenceState implements Meeting {
  isStart = NO_MEETING.isStart;
  receive = NO_MEETING.receive;
  roomId = NO_MEETING.roomId;
  roomStatus = NO_MEETING.roomStatus;
  conferenceStatus = NO_MEETING.conferenceStatus;
  media = NO_MEETING.media;
  groupId = NO_MEETING.groupId;
  sessionId = NO_MEETING.sessionId;
  creatorInfo = NO_MEETING.creatorInfo;
  users = NO_MEETING.users;
  speakerUid = NO_MEETING.speakerUid;
  speakerUidLock = NO_MEETING.speakerUidLock;
  startTime = NO_MEETING.startTime;
  durationSeconds = NO_MEETING.durationSeconds;
  muted = NO_MEETING.muted;
  publishing = NO_MEETING.publishing;
  pushAudio = NO_MEETING.pushAudio;
  pushVideo = NO_MEETING.pushVideo;
  pushScreen = NO_MEETING.pushScreen;

  constructor() {
    guardState(this);
  }
}
