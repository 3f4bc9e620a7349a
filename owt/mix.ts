const LOOK_MS = 300;
/** Of 128, the middle of a sample: below it a room is quiet. */
const VOICE = 6;

interface Voice {
  source: MediaStreamAudioSourceNode;
  analyser: AnalyserNode;
  /** Chromium hands the sound of a connection on only while an element plays it. */
  sink: HTMLAudioElement;
}

/** All voices of a room in one stream, and who of them speaks. */
export class Mix {
  readonly #context = new AudioContext();
  readonly #output = this.#context.createMediaStreamDestination();
  readonly #voices = new Map<string, Voice>();
  readonly #samples = new Uint8Array(512);
  readonly #timer: ReturnType<typeof setInterval>;
  #speaker: string | undefined;

  constructor(onSpeaker: (id: string) => void) {
    void this.#context.resume();
    this.#timer = setInterval(() => {
      const speaker = this.#loudest();
      if (speaker === this.#speaker) return;
      // Who speaks again after a silence is news, too: meanwhile another picture may have come up.
      this.#speaker = speaker;
      if (speaker) onSpeaker(speaker);
    }, LOOK_MS);
  }

  get stream(): MediaStream {
    return this.#output.stream;
  }

  add(id: string, stream: MediaStream): void {
    if (this.#voices.has(id)) return;
    const sound = new MediaStream(stream.getAudioTracks());
    const sink = new Audio();
    sink.muted = true;
    sink.srcObject = sound;
    void sink.play().catch(() => {});
    const source = this.#context.createMediaStreamSource(sound);
    const analyser = this.#context.createAnalyser();
    source.connect(analyser);
    source.connect(this.#output);
    this.#voices.set(id, { source, analyser, sink });
  }

  remove(id: string): void {
    const voice = this.#voices.get(id);
    this.#voices.delete(id);
    voice?.source.disconnect();
    if (voice) voice.sink.srcObject = null;
  }

  close(): void {
    clearInterval(this.#timer);
    for (const id of [...this.#voices.keys()]) this.remove(id);
    void this.#context.close();
  }

  #loudest(): string | undefined {
    let most = VOICE;
    let found: string | undefined;
    for (const [id, { analyser }] of this.#voices) {
      analyser.getByteTimeDomainData(this.#samples);
      const level = Math.max(...this.#samples.map((sample) => Math.abs(sample - 128)));
      if (level > most) [most, found] = [level, id];
    }
    return found;
  }
}
