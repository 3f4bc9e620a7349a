import type { TrackKind } from '../../../../owt/types';
import { getText } from '../../../shared/lang';
import { type Device, type MediaFailure, noAccess } from './failures';
import { capture } from './library';
import type { MediaSession } from './session';

const CAMERA_FRAMES = 15;

export type Captured = { errCode: '0'; errMsg: 'ok'; stream: MediaStream };
export type CaptureFailure = MediaFailure & { errCode: '-99'; stream?: undefined };

export const stopTracks = (stream: MediaStream | undefined): void =>
  stream?.getTracks().forEach((track) => {
    track.stop();
  });

const refused = (isVideo: boolean, err?: unknown): CaptureFailure => {
  const devices: Device[] = isVideo ? ['microphone', 'camera'] : ['microphone'];
  const start = getText('conference.startFailed', '会议发起失败：');
  return { errCode: '-99', errMsg: start + noAccess(devices, '与'), err };
};

/** What the user gives to the meeting. `onLost` hears of a device that was taken away. */
export function microphoneAndCamera(session: MediaSession, onLost: (kind: TrackKind) => void) {
  return {
    async openLocalStream(): Promise<Captured | CaptureFailure> {
      const held = session._localMediaStream;
      if (held) return { errCode: '0', errMsg: 'ok', stream: held };
      const isVideo = session._isVideoConference;
      const counts = session.turns.join();
      try {
        const video = isVideo && { source: 'camera' as const, frameRate: CAMERA_FRAMES };
        const stream = await capture({ mic: true, video });
        if (!counts()) {
          // The meeting was left while the user was asked: no camera stays on.
          stopTracks(stream);
          return refused(isVideo);
        }
        for (const track of stream.getTracks()) {
          track.addEventListener('ended', () => onLost(track.kind === 'video' ? 'video' : 'audio'));
        }
        session._localMediaStream = stream;
        return { errCode: '0', errMsg: 'ok', stream };
      } catch (error) {
        return refused(isVideo, error);
      }
    },

    closeLocalStream(): void {
      stopTracks(session._localMediaStream);
      session._localMediaStream = undefined;
    },
  };
}
