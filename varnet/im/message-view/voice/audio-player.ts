/*
 * Plays one recording behind the same few commands, whether the browser can play it or it must be
 * decoded first. Commands go straight to the sound. The status follows what the sound reports
 * back, not the command, and `destroy` alone sets it directly. Each change passes through
 * `#become`, which stores it, calls the matching handler and then tells `playingChange` if needed.
 */
import { waveOfAmr } from './amr';
import {
  decodedSound,
  elementSound,
  type Sound,
  type SoundReports,
  type SoundSource,
} from './sound';

interface AudioPlayerOptions extends SoundSource {
  /** "amr" for what has to be decoded here. */
  ext?: string;
  readyHandler?(): void;
  playHandler?(): void;
  pauseHandler?(): void;
  endHandler?(): void;
  /** Seconds. */
  timeupdateHandler?(position: number, length: number): void;
  errorHandler?(reason: unknown): void;
  /** Told each time that it begins or ceases to play. */
  playingChange?(isPlaying: boolean): void;
}

interface AudioStatus {
  /** Ready to play. */
  init: boolean;
  playing: boolean;
  /** It has reached its end once. */
  end: boolean;
  paused: boolean;
}

/** Plays one recording. */
export class AudioPlayer {
  /** It is decoded here, and has to be told to stop also while that goes on. */
  isAmr: boolean;
  readonly #options: AudioPlayerOptions;
  readonly #sound: Sound;
  /**
   * `init` and `end` stay true once they are set, also when the recording plays again.
   */
  readonly #status: AudioStatus = { init: false, playing: false, end: false, paused: false };
  /**
   * Undefined until something was told, so that the first report about playing gets through even
   * if it says false.
   */
  #lastTold: boolean | undefined;

  constructor(options: AudioPlayerOptions) {
    this.#options = options;
    this.isAmr = options.ext === 'amr';
    const reports: SoundReports = {
      ready: () => this.#become({ init: true }, options.readyHandler),
      playing: () => this.#become({ playing: true }, options.playHandler),
      paused: () => this.#become({ playing: false, paused: true }, options.pauseHandler),
      ended: () => this.#become({ end: true, paused: false, playing: false }, options.endHandler),
      position: (at, length) => options.timeupdateHandler?.(at, length),
      error: (reason) => {
        // Nothing is left to decode after an error, so `VoicePlayers.play` then ends this player
        // only if its status says that it plays.
        this.isAmr = false;
        this.#become({ playing: false, paused: false }, () => options.errorHandler?.(reason));
      },
    };
    this.#sound = this.isAmr
      ? decodedSound(options, waveOfAmr, reports)
      : elementSound(options, reports);
  }

  play(): void {
    this.#sound.play();
  }

  pause(): void {
    this.#sound.pause();
  }

  end(): void {
    this.#sound.end();
  }

  setTime(seconds: number): void {
    this.#sound.setTime(seconds);
  }

  getDuration(): number {
    return this.#sound.getDuration();
  }

  getStatus(): AudioStatus;
  getStatus(name: keyof AudioStatus): boolean;
  getStatus(name?: keyof AudioStatus): AudioStatus | boolean {
    // Without a name the caller gets a copy, and changing it leaves the player's status as it is.
    return name ? this.#status[name] : { ...this.#status };
  }

  destroy(): void {
    // Releasing an element takes its listeners off before pausing it, so no pause is reported. The
    // next line has to set `playing` to false instead.
    this.#sound.release();
    this.#become({ playing: false });
    this.#lastTold = undefined;
  }

  #become(change: Partial<AudioStatus>, tell?: () => void): void {
    Object.assign(this.#status, change);
    // The handler runs after the status is stored, so it already reads the new values.
    tell?.();
    const { playing } = this.#status;
    // Ending a decoded voice that plays brings both a pause and an end, each with `playing` false;
    // `playingChange` hears of it once. Getting ready doesn't mention `playing` and tells nothing.
    if ('playing' in change && playing !== this.#lastTold) {
      this.#lastTold = playing;
      this.#options.playingChange?.(playing);
    }
  }
}
