/** What a sound tells of itself. */
export interface SoundReports {
  ready(): void;
  playing(): void;
  paused(): void;
  ended(): void;
  /** Seconds. */
  position(at: number, length: number): void;
  error(reason: unknown): void;
}

/** A recording that can be played, whatever plays it. */
export interface Sound {
  play(): void;
  pause(): void;
  end(): void;
  /** Seconds. */
  setTime(at: number): void;
  getDuration(): number;
  release(): void;
}

export interface SoundSource {
  src: string;
  loop?: boolean;
  autoPlay?: boolean;
}

/** Plays what the browser itself can play. */
export function elementSound(
  { src, loop = false, autoPlay = false }: SoundSource,
  reports: SoundReports,
): Sound {
  const audio = new Audio();
  const events: Record<string, () => void> = {
    error: () => reports.error(audio.error),
    loadedmetadata: reports.ready,
    ended: reports.ended,
    play: reports.playing,
    timeupdate: () => reports.position(audio.currentTime, audio.duration),
    pause: reports.paused,
  };
  for (const [name, report] of Object.entries(events)) audio.addEventListener(name, report);
  audio.loop = loop;
  audio.autoplay = autoPlay;
  audio.src = src;
  return {
    play() {
      audio.play().catch((reason: unknown) => {
        // An `AbortError` only says that the recording was paused before it began.
        if (!(reason instanceof DOMException) || reason.name !== 'AbortError')
          reports.error(reason);
      });
    },
    pause: () => audio.pause(),
    end() {
      audio.pause();
      audio.currentTime = 0;
    },
    setTime(at) {
      audio.currentTime = at;
    },
    getDuration: () => audio.duration,
    release() {
      for (const [name, report] of Object.entries(events)) audio.removeEventListener(name, report);
      audio.pause();
      // Else the browser goes on loading it.
      audio.removeAttribute('src');
      audio.load();
    },
  };
}

/** Plays what has to be decoded first; until then it remembers whether it shall play. */
export function decodedSound(
  { src, ...source }: SoundSource,
  decode: (address: string) => Promise<Blob>,
  reports: SoundReports,
): Sound {
  let sound: Sound | undefined;
  let isWanted = false;
  let isReleased = false;
  let address = '';

  async function prepare(): Promise<void> {
    const recording = await decode(src);
    if (isReleased) return;
    address = URL.createObjectURL(recording);
    sound = elementSound({ ...source, src: address }, reports);
    if (isWanted) sound.play();
  }
  prepare().catch(reports.error);

  return {
    play() {
      isWanted = true;
      sound?.play();
    },
    pause() {
      isWanted = false;
      sound?.pause();
    },
    end() {
      isWanted = false;
      sound?.end();
      reports.ended();
    },
    setTime: (at) => sound?.setTime(at),
    getDuration: () => sound?.getDuration() ?? 0,
    release() {
      isReleased = true;
      sound?.release();
      URL.revokeObjectURL(address);
    },
  };
}
