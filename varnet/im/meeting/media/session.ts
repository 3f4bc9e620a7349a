import type {
  ConferenceClient,
  Publication,
  RemoteStream,
  Signaling,
  Subscription,
} from '../../../../owt/types';
import { Latest } from '../../../shared/answers/latest';
import type { MeetingFailure } from '../../store/meetings';

export type OnConnectError = (failure?: MeetingFailure) => void;

/** A stream of the user's own is shown from the capture, and not received. */
export const LOCAL = { type: 'local' } as const;

const nobody: OnConnectError = () => {};

/** The media client's state in the present meeting. */
export class MediaSession {
  _client: ConferenceClient | undefined;
  _signaling: Signaling | undefined;
  _onConnectError = nobody;
  _isVideoConference = false;

  _localMediaStream: MediaStream | undefined;
  _publishStream: Publication | undefined;
  _publishIsStarting = false;
  /** How microphone and camera were when the publication broke. */
  _restartPublistConf: { pushAudio: boolean; pushVideo: boolean } | undefined;

  _localScreenStream: MediaStream | undefined;
  _publishScreenStream: Publication | undefined;

  /** Subscriptions by stream. A stream with an entry isn't subscribed again. */
  subscriptions = new WeakMap<RemoteStream, Subscription | typeof LOCAL>();
  /** Work of a meeting that was left doesn't count any more. */
  readonly turns = new Latest();

  /** Resolves when the room can be published to. */
  joined = Promise.resolve();
  letPublish = (): void => {};

  constructor() {
    this.begin();
  }

  /** Whatever arrives for the meeting of before is dropped from here on. */
  begin(onConnectError = nobody): void {
    this.turns.stop();
    this._onConnectError = onConnectError;
    this.joined = new Promise((resolve) => {
      this.letPublish = resolve;
    });
  }
}
