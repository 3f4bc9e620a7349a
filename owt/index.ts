import {
  AudioTrackConstraints,
  LocalStream,
  MediaStreamFactory,
  StreamConstraints,
  StreamSourceInfo,
  VideoTrackConstraints,
} from './capture';
import { ConferenceClient } from './client';
import { SioSignaling } from './signaling';

/**
 * Meetings without a conference server, for a first look and for tests. Its names are those of the
 * conference library, whose script a deployment puts in the place of this one.
 */
export const Base = {
  AudioTrackConstraints,
  VideoTrackConstraints,
  StreamConstraints,
  StreamSourceInfo,
  MediaStreamFactory,
  LocalStream,
};

export const Conference = { SioSignaling, ConferenceClient };
