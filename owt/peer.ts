/*
 * Wraps one RTCPeerConnection: streams added here lead to offers, and descriptions and candidates
 * leave through send. The other side's signals come in through take and are worked off in order.
 * Tracks that arrive are kept by stream id, and each arrival wakes the pending receive calls,
 * which check whether their stream is complete.
 */
import type { Message } from './signaling';

type Signal = Omit<Extract<Message, { type: 'signal' }>, 'type'>;

const ARRIVAL_MS = 20_000;

/**
 * The connection to one other client. Both sides may change what they send at any time: where two
 * offers cross, the polite side takes its own back.
 */
export class Peer {
  readonly #connection: RTCPeerConnection;
  readonly #senders = new Map<MediaStream, RTCRtpSender[]>();
  /** By the sender's id of the stream. */
  readonly #arrived = new Map<string, MediaStream>();
  readonly #waiting = new Set<() => void>();
  #isClosed = false;
  #isOffering = false;
  /**
   * Holds until the next description: candidates of the ignored offer may still follow.
   */
  #ignoresOffer = false;
  /** Signals are taken one after the other. */
  #work: Promise<void> = Promise.resolve();

  constructor(
    config: RTCConfiguration | undefined,
    private readonly isPolite: boolean,
    private readonly send: (signal: Signal) => void,
  ) {
    const connection = new RTCPeerConnection(config);
    this.#connection = connection;
    connection.onnegotiationneeded = () => void this.#offer();
    connection.onicecandidate = ({ candidate }) => {
      if (candidate) this.send({ candidate: candidate.toJSON() });
    };
    connection.ontrack = ({ streams: [stream] }) => {
      if (stream) this.#arrived.set(stream.id, stream);
      for (const look of this.#waiting) look();
    };
    // After a broken link the old addresses may lead nowhere.
    connection.onconnectionstatechange = () => {
      if (connection.connectionState === 'failed') connection.restartIce();
    };
  }

  /**
   * Each track travels with its stream, whose id the other side looks it up by. Adding leads to a
   * new offer through onnegotiationneeded.
   */
  add(stream: MediaStream): void {
    const senders = stream.getTracks().map((track) => this.#connection.addTrack(track, stream));
    this.#senders.set(stream, senders);
  }

  remove(stream: MediaStream): void {
    for (const sender of this.#senders.get(stream) ?? []) this.#connection.removeTrack(sender);
    this.#senders.delete(stream);
  }

  /** The stream with this id, once it has what is wanted. */
  receive(id: string, kinds: readonly string[]): Promise<MediaStream> {
    return new Promise((resolve, reject) => {
      const finish = () => {
        clearTimeout(timer);
        this.#waiting.delete(look);
      };
      const fail = (why: string) => {
        finish();
        reject(new Error(why));
      };
      const look = () => {
        if (this.#isClosed) return fail('Its publisher has left');
        const stream = this.#arrived.get(id);
        const has = (kind: string) => stream?.getTracks().some((track) => track.kind === kind);
        if (!stream || !kinds.every(has)) return;
        finish();
        resolve(stream);
      };
      // Must be set before the first look, whose finish clears it.
      const timer = setTimeout(fail, ARRIVAL_MS, 'The stream did not arrive');
      this.#waiting.add(look);
      // The tracks may have come before anybody asked.
      look();
    });
  }

  take(signal: Signal): void {
    // A signal that fails is logged and doesn't hold up the next.
    this.#work = this.#work.then(() => this.#take(signal)).catch(console.error);
  }

  close(): void {
    // Set first, so that each waiting look fails at once instead of running into its timeout.
    this.#isClosed = true;
    for (const look of [...this.#waiting]) look();
    this.#connection.close();
  }

  async #offer(): Promise<void> {
    try {
      this.#isOffering = true;
      // Without an argument the connection makes what its state calls for: an offer when stable,
      // an answer once the other's offer is in.
      await this.#connection.setLocalDescription();
      this.#sendDescription();
    } catch (error) {
      if (this.#connection.signalingState !== 'closed') console.error(error);
    } finally {
      this.#isOffering = false;
    }
  }

  #sendDescription(): void {
    const description = this.#connection.localDescription?.toJSON();
    if (description) this.send({ description });
  }

  async #take({ description, candidate }: Signal): Promise<void> {
    const connection = this.#connection;
    if (connection.signalingState === 'closed') return;
    if (description) {
      // While the own offer is still being made, the state is stable yet; #isOffering covers that
      // gap.
      const isCrossing =
        description.type === 'offer' &&
        (this.#isOffering || connection.signalingState !== 'stable');
      this.#ignoresOffer = !this.isPolite && isCrossing;
      if (this.#ignoresOffer) return;
      // For the polite side this also rolls its own crossing offer back.
      await connection.setRemoteDescription(description);
      if (description.type !== 'offer') return;
      await connection.setLocalDescription();
      this.#sendDescription();
    } else if (candidate) {
      // Candidates of an ignored offer fit no description here, so their errors don't count.
      await connection.addIceCandidate(candidate).catch((error: unknown) => {
        if (!this.#ignoresOffer) throw error;
      });
    }
  }
}
