/** Codes of the meetings. The server sends them as texts. */

/** Most participants of one meeting, where the organisation sets no other number. */
export const MAX_PARTICIPANT_NUMBER = 50;

/** As a state of the room: open. As the outcome of a meeting: cancelled before it began. */
export const CONFERENCE_STATUS_DEF = '1';
export const CONFERENCE_STATUS_REFUSE = '4';
export const CONFERENCE_STATUS_TIMEOUT = '5';
export const CONFERENCE_STATUS_END = '999';

export const USER_STATUS_CONNECTION = '1';
export const USER_STATUS_UNDERWAY = '2';
export const USER_STATUS_RECONNECT = '3';
export const USER_STATUS_TIMEOUT = '4';
export const USER_STATUS_REFUSE = '5';
export const USER_STATUS_OUT = '6';
export const USER_STATUS_FORCEOUT = '7';
export const USER_STATUS_OFFLINEOUT = '8';
export const USER_STATUS_NOANSWER = '100';
/** Busy in another meeting. */
export const USER_STATUS_CALLING = '101';
/** In another room. */
export const USER_STATUS_CONFLICTED = '102';

export const CONFERENCE_TYPE_CREATE = '1';
export const CONFERENCE_TYPE_PART = '2';

export const CONFERENCE_MEDIA_AUDIO = '1';
export const CONFERENCE_MEDIA_VIDEO = '2';
export const CONFERENCE_MEDIA_TYPES = {
  audio: CONFERENCE_MEDIA_AUDIO,
  video: CONFERENCE_MEDIA_VIDEO,
} as const;

/** Of a microphone or a camera. */
export const CONFERENCE_MIC_OPEN = '1';
export const CONFERENCE_MIC_CLOSE = '0';

export const CONFERENCE_RING_SRC = './audio/conference.mp3';

/** States are ordered, and "10" comes after "2". */
export const isAbove = (status: string | undefined, other: string): boolean =>
  Number(status) > Number(other);
