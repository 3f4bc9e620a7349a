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

const WANTED = {
  audio: { mic: true },
  video: { video: { source: 'camera', frameRate: CAMERA_FRAMES } },
} as const;

/** What the user gives to the meeting. `onLost` hears of a device that was taken away. */
export function microphoneAndCamera(session: MediaSession, onLost: (kind: TrackKind) => void) {
  const watch = (track: MediaStreamTrack): void =>
    track.addEventListener('ended', () => onLost(track.kind === 'video' ? 'video' : 'audio'));

  const heldTracks = (kind: TrackKind): MediaStreamTrack[] =>
    session._localMediaStream?.getTracks().filter((track) => track.kind === kind) ?? [];

  return {
    async openLocalStream(): Promise<Captured | CaptureFailure> {
      const held = session._localMediaStream;
      if (held) return { errCode: '0', errMsg: 'ok', stream: held };
      const isVideo = session._isVideoConference;
      const counts = session.turns.join();
      try {
        const stream = await capture({ ...WANTED.audio, ...(isVideo && WANTED.video) });
        if (!counts()) {
          // The meeting was left while the user was asked: no camera stays on.
          stopTracks(stream);
          return refused(isVideo);
        }
        stream.getTracks().forEach(watch);
        session._localMediaStream = stream;
        return { errCode: '0', errMsg: 'ok', stream };
      } catch (error) {
        return refused(isVideo, error);
      }
    },

    /** Whether the device was taken away. What it gave stays dead, also where it is plugged in again. */
    isLost(kind: TrackKind): boolean {
      const tracks = heldTracks(kind);
      return tracks.length > 0 && tracks.every(({ readyState }) => readyState === 'ended');
    },

    /** Takes up a device that is back, or another one in its place. */
    async captureAgain(kind: TrackKind): Promise<void> {
      const counts = session.turns.join();
      const fresh = await capture(WANTED[kind]);
      const held = session._localMediaStream;
      if (!held || !counts()) {
        stopTracks(fresh);
        throw new Error('The meeting was left');
      }
      // The stream stays the same, and so the user goes on seeing himself.
      for (const track of heldTracks(kind)) held.removeTrack(track);
      for (const track of fresh.getTracks()) {
        watch(track);
        held.addTrack(track);
      }
    },

    closeLocalStream(): void {
      stopTracks(session._localMediaStream);
      session._localMediaStream = undefined;
    },
  };
}
