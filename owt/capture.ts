/*
 * Describes what to capture and asks the browser for it: constraints go into createMediaStream,
 * and a LocalStream pairs a stream with its source.
 */
import type { StreamSource, TrackConstraints } from './types';

class Track implements TrackConstraints {
  frameRate?: number;
  constructor(readonly source: string) {}
}

export class AudioTrackConstraints extends Track {}
export class VideoTrackConstraints extends Track {}

export class StreamConstraints {
  constructor(
    readonly audio: object | false = false,
    readonly video: object | false = false,
  ) {}
}

export class StreamSourceInfo implements StreamSource {
  constructor(
    readonly audio?: string,
    readonly video?: string,
  ) {}
}

export class LocalStream {
  constructor(
    readonly mediaStream: MediaStream,
    readonly source: StreamSource,
  ) {}
}

export const MediaStreamFactory = {
  createMediaStream(constraints: object): Promise<MediaStream> {
    const { audio, video } = constraints as StreamConstraints;
    // False unless video is a Track, so other values ask for no picture; an empty object asks for
    // one without naming a frame rate.
    const picture = video instanceof Track && {
      ...(video.frameRate && { frameRate: video.frameRate }),
    };
    const isScreen = video instanceof Track && video.source === 'screen-cast';
    const devices = navigator.mediaDevices;
    // A screen is captured without sound, whatever audio says.
    return isScreen
      ? devices.getDisplayMedia({ audio: false, video: picture || true })
      : devices.getUserMedia({ audio: Boolean(audio), video: picture });
  },
};
