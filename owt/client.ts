/*
 * Runs a room in which the media go directly between the clients, while signaling carries small
 * messages. After join, each member has a Peer, and #take sorts what comes in: lists of streams go
 * to #compare, which lets streams appear and vanish, and signals go to the sender's Peer. publish
 * hands cloned tracks to the peers and announces them; subscribe waits until a Peer has received
 * the wanted tracks. One built-in stream, the mix, has no publisher: it joins the voices of the
 * others in a Mix. Publishing and connecting need the info that join sets.
 */
import { Emitter } from './emitter';
import { Mix } from './mix';
import { Peer } from './peer';
import type { Announced, Message, SioSignaling } from './signaling';
import type {
  ConferenceClient as Client,
  LocalStream,
  Publication,
  PublishOptions,
  RemoteStream,
  RoomInfo,
  RoomMember,
  StreamSource,
  SubscribeOptions,
  Subscription,
  TrackKind,
} from './types';

/**
 * The mix and this client's own publications have no media id, as no Peer delivers them.
 */
class Remote
  extends Emitter<{ ended: unknown; activeaudioinputchange: { activeAudioInputStreamId: string } }>
  implements RemoteStream
{
  mediaStream: MediaStream | undefined;
  constructor(
    readonly id: string,
    readonly origin: string,
    readonly source: StreamSource,
    /** The id that its tracks arrive with. */
    readonly media = '',
  ) {
    super();
  }
}

class Received extends Emitter<{ error: unknown }> implements Subscription {
  constructor(readonly stop: () => void) {
    super();
  }
}

class Published extends Emitter<{ error: unknown; ended: unknown }> implements Publication {
  readonly id = crypto.randomUUID();

  constructor(
    /** Of tracks of its own, so that silence towards the others leaves the capture as it is. */
    readonly media: MediaStream,
    readonly source: { audio?: string; video?: string },
    private readonly end: (publication: Published) => void,
  ) {
    super();
  }

  /**
   * A second call changes nothing: #unpublish returns when the publication is already gone.
   */
  stop(): void {
    for (const track of this.media.getTracks()) track.stop();
    this.end(this);
  }

  /**
   * A disabled track stays in the connection and sends silence or black, so muting needs no new
   * offer.
   */
  async mute(kind: TrackKind): Promise<void> {
    this.#enable(kind, false);
  }

  async unmute(kind: TrackKind): Promise<void> {
    this.#enable(kind, true);
  }

  #enable(kind: TrackKind, isOn: boolean): void {
    for (const track of this.media.getTracks()) if (track.kind === kind) track.enabled = isOn;
  }
}

interface ClientEvents {
  streamadded: { stream: RemoteStream };
  messagereceived: { message: string; origin: string };
}

/** A room without a media server: every client is connected with every other. */
export class ConferenceClient extends Emitter<ClientEvents> implements Client {
  info: RoomInfo | undefined;
  readonly #peers = new Map<string, Peer>();
  readonly #publications = new Set<Published>();
  #members: RoomMember[] = [];
  #streams: Remote[] = [];
  #mix: Mix | undefined;

  constructor(
    private readonly config: { rtcConfiguration?: RTCConfiguration },
    private readonly signaling: SioSignaling,
  ) {
    super();
  }

  async join(token: string): Promise<RoomInfo> {
    // Messages that come before the peers exist wait here and are then taken in their order.
    const early: [string, Message][] = [];
    let take = (from: string, message: Message): void => void early.push([from, message]);
    // The arrow looks take up at each call, so that the later assignment reaches signaling too.
    const place = await this.signaling.enter(token, (from, message) => take(from, message));
    const { self, members } = place;
    this.#members = members;
    this.#streams = [new Remote('mix', '', { audio: 'mixed', video: 'mixed' })];
    // Both arrays are replaced on change, so info has to read them anew each time.
    const participants = () => [self, ...this.#members];
    const remoteStreams = () => this.#streams;
    this.info = {
      self,
      get participants() {
        return participants();
      },
      get remoteStreams() {
        return remoteStreams();
      },
    };
    // Not before info is set, as #connect takes the own id from it.
    for (const { id } of members) this.#connect(id);
    take = (from, message) => this.#take(from, message);
    for (const [from, message] of early) this.#take(from, message);
    return this.info;
  }

  async publish(stream: LocalStream, { audio, video }: PublishOptions = {}): Promise<Publication> {
    const self = this.info?.self.id;
    if (!self) throw new Error('The room has not been joined');
    const { mediaStream, source } = stream;
    const tracks = [
      ...(audio === false ? [] : mediaStream.getAudioTracks()),
      ...(video === false ? [] : mediaStream.getVideoTracks()),
    ];
    const publication = new Published(
      new MediaStream(tracks.map((track) => track.clone())),
      {
        ...(audio !== false && source.audio && { audio: source.audio }),
        ...(video !== false && source.video && { video: source.video }),
      },
      (ended) => this.#unpublish(ended),
    );
    this.#publications.add(publication);
    for (const peer of this.#peers.values()) peer.add(publication.media);
    // The announcement may overtake the tracks; subscribers then wait in Peer.receive.
    await this.#announce();
    // Like everybody else, the publisher hears of the new stream, once it knows its publication.
    const own = new Remote(publication.id, self, publication.source);
    // If it was stopped meanwhile, #vanish has already run and nothing would remove the stream
    // again.
    setTimeout(() => this.#publications.has(publication) && this.#appear(own));
    return publication;
  }

  async subscribe(given: RemoteStream, { audio, video }: SubscribeOptions): Promise<Subscription> {
    const stream = this.#streams.find((known) => known === given);
    if (!stream) throw new Error('The stream has ended');
    if (stream.source.audio === 'mixed') {
      // The first subscription makes the mix, which is then filled with the voices known by now;
      // #appear adds later ones. It runs until leave.
      this.#mix ??= new Mix((activeAudioInputStreamId) =>
        stream.emit('activeaudioinputchange', { activeAudioInputStreamId }),
      );
      stream.mediaStream = this.#mix.stream;
      for (const other of this.#streams) void this.#addVoice(other);
      return new Received(() => {});
    }
    const kinds = [...(audio ? ['audio'] : []), ...(video ? ['video'] : [])];
    const received = await this.#peers.get(stream.origin)?.receive(stream.media, kinds);
    if (!received) throw new Error('Its publisher has left');
    // The arrived stream may hold more than was asked for: with audio alone, its picture is left
    // out.
    const wanted = received.getTracks().filter(({ kind }) => kinds.includes(kind));
    stream.mediaStream = new MediaStream(wanted);
    // Lets go of the stream on this side only; the publisher goes on sending.
    return new Received(() => {
      stream.mediaStream = undefined;
    });
  }

  send(text: string, participantId?: string): Promise<unknown> {
    return this.signaling.send({ type: 'message', text }, participantId);
  }

  async leave(): Promise<void> {
    // Cleared first: #unpublish then announces nothing, and signals that fail are not logged.
    this.info = undefined;
    for (const id of [...this.#peers.keys()]) this.#disconnect(id);
    for (const publication of [...this.#publications]) publication.stop();
    this.#mix?.close();
    await this.signaling.leave();
  }

  #take(from: string, message: Message): void {
    if (message.type === 'joined') {
      this.#members = [...this.#members, { id: from, userId: message.userId }];
      const peer = this.#connect(from);
      // The newcomer has none of the tracks yet and has heard no list, so it alone gets both.
      for (const { media } of this.#publications) peer.add(media);
      void this.#announce(from);
    } else if (message.type === 'left') {
      // Its streams end while the member is still listed, so that listeners can look it up.
      this.#disconnect(from);
      this.#members = this.#members.filter(({ id }) => id !== from);
    } else if (message.type === 'message') {
      this.emit('messagereceived', { message: message.text, origin: from });
    } else if (message.type === 'signal') {
      this.#peers.get(from)?.take(message);
    } else {
      this.#compare(from, message.streams);
    }
  }

  #connect(id: string): Peer {
    // Both ends compare the same two ids, so exactly one is polite: between "a" and "b" it is "a".
    const isPolite = (this.info?.self.id ?? '') < id;
    const peer = new Peer(this.config.rtcConfiguration, isPolite, (signal) => {
      this.signaling.send({ type: 'signal', ...signal }, id).catch((error: unknown) => {
        if (this.info) console.error(error);
      });
    });
    this.#peers.set(id, peer);
    return peer;
  }

  /**
   * Closing fails the receive calls that still wait; the empty list then ends the member's
   * streams.
   */
  #disconnect(id: string): void {
    this.#peers.get(id)?.close();
    this.#peers.delete(id);
    this.#compare(id, []);
  }

  /** Tells what this client publishes, to all or to one who has just come. */
  async #announce(to?: string): Promise<void> {
    const streams = [...this.#publications].map(({ id, media, source }) => ({
      id,
      source,
      media: media.id,
    }));
    await this.signaling.send({ type: 'streams', streams }, to);
  }

  #unpublish(publication: Published): void {
    if (!this.#publications.delete(publication)) return;
    for (const peer of this.#peers.values()) peer.remove(publication.media);
    this.#vanish(publication.id);
    if (this.info) this.#announce().catch(() => {});
  }

  /** Takes over what somebody publishes now. */
  #compare(origin: string, streams: readonly Announced[]): void {
    // With a and b known and b and c announced, a vanishes, c appears and b keeps its object, and
    // with it its subscriptions.
    const known = this.#streams.filter((stream) => stream.origin === origin);
    for (const { id } of known) if (!streams.some((stream) => stream.id === id)) this.#vanish(id);
    for (const { id, source, media } of streams) {
      if (!known.some((stream) => stream.id === id)) {
        this.#appear(new Remote(id, origin, source, media));
      }
    }
  }

  #appear(stream: Remote): void {
    // Listed before the event, since subscribe accepts only listed streams.
    this.#streams = [...this.#streams, stream];
    void this.#addVoice(stream);
    this.emit('streamadded', { stream });
  }

  #vanish(id: string): void {
    const ended = this.#streams.find((stream) => stream.id === id);
    this.#streams = this.#streams.filter((stream) => stream !== ended);
    this.#mix?.remove(id);
    ended?.emit('ended', {});
  }

  async #addVoice({ id, origin, source, media }: Remote): Promise<void> {
    const peer = this.#peers.get(origin);
    // Without a mix there is nothing to do yet: subscribe comes back for all streams. Neither the
    // own voice nor the mix itself has a peer, so both stay out.
    if (!this.#mix || !peer || !source.audio) return;
    try {
      const stream = await peer.receive(media, ['audio']);
      // The wait can be long: a stream that vanished meanwhile would otherwise stay in the mix.
      if (this.#streams.some((known) => known.id === id)) this.#mix.add(id, stream);
    } catch (error) {
      if (this.#streams.some((known) => known.id === id)) console.error(error);
    }
  }
}
