/**
 * What the client uses of the conference library, under the library's own names. It comes as a script
 * of its own, whose page global is `Owt`.
 */

/** Listeners take whatever the library tells with the event. */
export interface EventSource<Events> {
  addEventListener<Name extends keyof Events>(
    name: Name,
    listener: (event: Events[Name]) => void,
  ): void;
  removeEventListener<Name extends keyof Events>(
    name: Name,
    listener: (event: Events[Name]) => void,
  ): void;
}

export type TrackKind = 'audio' | 'video';

/** Where sound and picture come from: "mic", "camera", "screen-cast", or "mixed" by the server. */
export interface StreamSource {
  audio?: string | false | undefined;
  video?: string | false | undefined;
}

export interface LocalStream {
  readonly mediaStream: MediaStream;
  readonly source: StreamSource;
}

export interface Publication extends EventSource<{ error: unknown; ended: unknown }> {
  /** Also the id of the stream that the others get. */
  readonly id: string;
  stop(): unknown;
  mute(kind: TrackKind): Promise<unknown>;
  unmute(kind: TrackKind): Promise<unknown>;
}

export interface Subscription extends EventSource<{ error: unknown }> {
  stop(): unknown;
}

export interface RemoteStream
  extends EventSource<{
    ended: unknown;
    activeaudioinputchange: { activeAudioInputStreamId: string };
  }> {
  readonly id: string;
  /** The participant who publishes it. */
  readonly origin: string;
  readonly source: StreamSource;
  /** There once somebody has subscribed. */
  readonly mediaStream?: MediaStream | undefined;
}

export interface RoomMember {
  id: string;
  userId: string;
}

export interface RoomInfo {
  readonly self: RoomMember;
  readonly participants: readonly RoomMember[];
  readonly remoteStreams: readonly RemoteStream[];
}

interface Codec {
  codec?: { name: string };
  active?: boolean;
  maxFramerate?: number;
  maxBitrate?: number;
}

export interface PublishOptions {
  audio?: boolean;
  video?: false | readonly Codec[];
}

export interface SubscribeOptions {
  audio: false | { codecs: readonly { name: string }[] };
  video: boolean;
}

export interface ConferenceClient
  extends EventSource<{
    streamadded: { stream: RemoteStream };
    messagereceived: { message: string; origin: string };
  }> {
  readonly info: RoomInfo | null | undefined;
  join(token: string): Promise<RoomInfo>;
  publish(
    stream: LocalStream,
    options?: PublishOptions,
    videoCodecs?: readonly string[],
  ): Promise<Publication>;
  subscribe(stream: RemoteStream, options: SubscribeOptions): Promise<Subscription>;
  /** To everybody without an id. */
  send(text: string, participantId?: string): Promise<unknown>;
  leave(): Promise<unknown>;
}

export interface SignalingSocket {
  on(name: 'connect_error', listener: (error: unknown) => void): unknown;
  disconnect(): unknown;
}

export interface Signaling {
  /** Null until the room is being joined. */
  readonly _socket: SignalingSocket | null | undefined;
}

export interface TrackConstraints {
  frameRate?: number;
}

type Class<Made, Args extends unknown[]> = new (...args: Args) => Made;

export interface OwtLibrary {
  Base: {
    AudioTrackConstraints: Class<object, [source: 'mic' | 'screen-cast']>;
    VideoTrackConstraints: Class<TrackConstraints, [source: 'camera' | 'screen-cast']>;
    StreamConstraints: Class<object, [audio: object | false, video: object | false]>;
    MediaStreamFactory: { createMediaStream(constraints: object): Promise<MediaStream> };
    StreamSourceInfo: Class<StreamSource, [audio?: string, video?: string]>;
    LocalStream: Class<LocalStream, [stream: MediaStream, source: StreamSource]>;
  };
  Conference: {
    SioSignaling: Class<Signaling, [options?: { reconnectionDelayMax?: number }]>;
    ConferenceClient: Class<
      ConferenceClient,
      [config: { rtcConfiguration?: RTCConfiguration }, signaling: Signaling]
    >;
  };
}
