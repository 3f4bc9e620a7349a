import type { MeetingFailure, Participant } from '../../store/meetings';
import type { ElementOptions, MediaPlace } from './elements';

export type { MeetingFailure } from '../../store/meetings';

export type TrackKind = 'audio' | 'video';

/** The page's media client, as the screens and the control use it. */
export interface ConferenceBase {
  /** Plays the ring until `pauseRing`. If the browser allows no sound, asks the user. */
  playRing(): Promise<void>;
  pauseRing(): Promise<void>;
  /** Moves a stream's element into a box; without `box`, back to the hidden one. */
  videoMoveTo(what: MediaPlace, box?: Element | null, options?: ElementOptions): void;

  /** Rejects with a `MeetingFailure`. `onConnectError` is called if the meeting is lost later. */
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

  /** Rejects with a failure, whose `err` is the capture's error. */
  startPushScreen(): Promise<unknown>;
  stopPushScreen(): Promise<void>;
  /** Mutes everybody, or one participant by his id on the conference server. */
  closeParticipantsMic(participantId?: string): Promise<unknown>;

  getImUserInfoByUid(uid: string): Participant | undefined;
}
