import type { MeetingFailure, Participant } from '../../store/meetings';
import type { ElementOptions, MediaPlace } from './elements';

export type { MeetingFailure } from '../../store/meetings';

export type TrackKind = 'audio' | 'video';

/** What the screens, the control and other clients ask of the one media client of the page. */
export interface ConferenceBase {
  /** Plays the ring until `pauseRing`, and asks the user when the page may not sound by itself. */
  playRing(): Promise<void>;
  pauseRing(): Promise<void>;
  /** Moves the element of a stream into a box, or without one back to where nobody sees it. */
  videoMoveTo(what: MediaPlace, box?: Element | null, options?: ElementOptions): void;

  /** Rejects with a `MeetingFailure`. `onConnectError` is called when the meeting is lost later. */
  joinConference(options: {
    onConnectError(failure?: MeetingFailure): void;
  }): Promise<MeetingFailure>;
  exitConference(): Promise<void>;

  /** Mutes the others for this user. His microphone stays as it is. */
  mute(): void;
  unmute(): void;
  /** Switches the microphone ("audio") or the camera ("video"). */
  setPushOption(kind?: TrackKind, isOn?: boolean): Promise<void>;
  startPushStream(): Promise<unknown>;

  /** Rejects with a failure; `err` is the error of the capture. */
  startPushScreen(): Promise<unknown>;
  stopPushScreen(): Promise<void>;
  /** Mutes everybody, or the participant with this id of the conference server. */
  closeParticipantsMic(participantId?: string): Promise<unknown>;

  getImUserInfoByUid(uid: string): Participant | undefined;
}
