/*
 * Loads the conference library once and wraps its stream classes, so that callers pass plain
 * values. capture gets a MediaStream from the devices or the screen, and localStream then labels
 * such a stream with its sources for publishing.
 */
import type { LocalStream, OwtLibrary, StreamSource } from '../../../../owt/types';
import { importModule } from '../../../shared/page';

/**
 * Stays undefined if the import fails, so the next call tries again.
 */
let library: OwtLibrary | undefined;

/** The conference library, which comes with the first meeting. */
export async function loadLibrary(): Promise<OwtLibrary> {
  // A script from outside: its names are those of its published version.
  library ??= (await importModule('owt')) as OwtLibrary;
  return library;
}

interface Wanted {
  mic?: boolean;
  video?: { source: 'camera' | 'screen-cast'; frameRate: number } | false;
}

/**
 * A kind that isn't wanted is passed as false, so capture({ mic: true }) asks for no picture at
 * all.
 */
export async function capture({ mic, video }: Wanted): Promise<MediaStream> {
  const { Base } = await loadLibrary();
  const picture = video && new Base.VideoTrackConstraints(video.source);
  if (picture && video) picture.frameRate = video.frameRate;
  return Base.MediaStreamFactory.createMediaStream(
    new Base.StreamConstraints(
      mic ? new Base.AudioTrackConstraints('mic') : false,
      picture || false,
    ),
  );
}

/**
 * A false or missing source becomes undefined, which leaves that kind out of the label.
 */
export async function localStream(
  stream: MediaStream,
  { audio, video }: StreamSource,
): Promise<LocalStream> {
  const { Base } = await loadLibrary();
  return new Base.LocalStream(
    stream,
    new Base.StreamSourceInfo(audio || undefined, video || undefined),
  );
}
