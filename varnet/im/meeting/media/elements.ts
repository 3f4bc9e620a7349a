const HIDDEN_BOX = 'conference-videos-box';

export interface ElementOptions {
  /** Makes an element for a stream that hasn't come yet. */
  autoCreated?: boolean;
  muted?: boolean;
  mediaStream?: MediaStream | null;
}

/** An element, or the id of the stream that it plays. */
export type MediaPlace = HTMLMediaElement | string | number;

/** Browsers refuse to play for reasons of their own. Nobody here depends on it. */
async function play(element: HTMLMediaElement): Promise<void> {
  await element.play();
}

const playQuietly = (element: HTMLMediaElement): void => void play(element).catch(() => {});

const startPlaying = ({ currentTarget }: Event): void => {
  if (currentTarget instanceof HTMLMediaElement) playQuietly(currentTarget);
};

function stop(element: HTMLMediaElement): void {
  element.removeEventListener('loadedmetadata', startPlaying);
  delete element.dataset.id;
  element.srcObject = null;
  element.muted = true;
  element.pause();
  element.remove();
}

function hiddenBox(): HTMLElement {
  const box = document.createElement('div');
  box.className = HIDDEN_BOX;
  // A browser stops what isn't displayed, so it stands in the page and is too small to see.
  box.style.cssText =
    'position:fixed;right:0;bottom:0;width:1px;height:1px;overflow:hidden;pointer-events:none;z-index:9999';
  document.body.append(box);
  return box;
}

/**
 * The media elements of a meeting, one for each stream. A tile borrows an element while it shows it;
 * all others play on in a hidden box, which is how the others are heard.
 */
export class VideoControl {
  readonly #box = hiddenBox();
  readonly #byId = new Map<string, HTMLMediaElement>();
  /** All elements, also those whose stream has another one now. */
  readonly #elements = new Set<HTMLMediaElement>();
  /** By address of the sound. */
  readonly #rings = new Map<string, HTMLAudioElement>();
  #nextId = 1;
  #volume = 1;

  clear(): void {
    this.#nextId = 1;
    this.#volume = 1;
    this.removeAll();
    for (const source of [...this.#rings.keys()]) void this.pauseRing(source);
    this.#box.replaceChildren();
  }

  /** From 0 to 1, also for elements that come later. */
  setVolume(volume: number): void {
    this.#volume = volume;
    for (const element of this.#elements) element.volume = volume;
  }

  getVideo({
    id,
    autoCreated = false,
    muted = false,
    mediaStream,
  }: ElementOptions & { id: string | number }): HTMLMediaElement | undefined {
    const known = this.#byId.get(String(id));
    if (!known && !autoCreated) return undefined;
    const element = known ?? this.#create(String(id), muted);
    if (mediaStream) {
      // An element may have been created before anybody knew that its stream is the user's own.
      if (muted) element.muted = true;
      if (element.srcObject !== mediaStream) element.srcObject = mediaStream;
    }
    return element;
  }

  join(element: HTMLMediaElement, id: string | number = this.#nextId++): void {
    this.remove(element);
    const name = String(id);
    if (!(element instanceof HTMLVideoElement)) {
      console.error('VideoControl.join 失败！错误的 video 类型！');
    }
    if (this.#byId.has(name)) console.error(`VideoControl 中已存在 id 为"${name}"的 video ！`);
    this.#box.append(element);
    this.#byId.set(name, element);
    this.#elements.add(element);
    element.dataset.id = name;
    element.addEventListener('loadedmetadata', startPlaying);
    element.volume = this.#volume;
  }

  moveTo(what: MediaPlace, box?: Element | null, options?: ElementOptions): void {
    const element =
      what instanceof HTMLMediaElement ? what : this.getVideo({ ...options, id: what });
    if (!element) return;
    (box ?? this.#box).append(element);
    // Taking an element out of the page pauses it, even for the moment of a move.
    if (element.srcObject) playQuietly(element);
  }

  remove(what: MediaPlace): void {
    const element = what instanceof HTMLMediaElement ? what : this.#byId.get(String(what));
    if (!element || !this.#elements.delete(element)) return;
    const { id = '' } = element.dataset;
    if (this.#byId.get(id) === element) this.#byId.delete(id);
    stop(element);
  }

  removeAll(): void {
    this.#elements.forEach(stop);
    this.#elements.clear();
    this.#byId.clear();
  }

  /** Rejects when the page may not sound before the user has done something. */
  async playRing(source: string): Promise<void> {
    const ring = this.#rings.get(source) ?? new Audio(source);
    this.#rings.set(source, ring);
    ring.loop = true;
    if (!ring.isConnected) this.#box.append(ring);
    await play(ring);
  }

  async pauseRing(source: string): Promise<void> {
    const ring = this.#rings.get(source);
    this.#rings.delete(source);
    ring?.pause();
    ring?.remove();
  }

  #create(id: string, muted: boolean): HTMLMediaElement {
    const element = document.createElement('video');
    element.dataset.muted = String(muted);
    element.muted = muted;
    element.playsInline = true;
    this.join(element, id);
    return element;
  }
}
