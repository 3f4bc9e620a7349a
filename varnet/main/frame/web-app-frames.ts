import type { SdkIframeProps } from '../../shared/apps/sdk-iframe';
import type { NavOptions } from '../store/main-info/state';

/** One web app in the main panel. */
interface WebAppFrame extends SdkIframeProps {
  key: string;
}

interface Current {
  opts: NavOptions;
  /** Leaves the app's tab. */
  leave: () => void;
}

const givenOf = ({ timeout, heartbeat, loading, isListed }: NavOptions) => ({
  ...(timeout !== undefined && { timeout }),
  ...(heartbeat !== undefined && { heartbeat }),
  ...(loading !== undefined && { loading }),
  ...(isListed && { isListed }),
});

const idOf = ({ appid, url }: NavOptions) => appid || url;

/**
 * The frames of the web apps that were opened as tabs. An app whose sign-on holds stays loaded under
 * the other tabs; any other starts afresh each time.
 */
export class WebAppFrames {
  readonly #kept: WebAppFrame[] = [];
  /** Those that end, until they have agreed: there may be something unsaved in them. Each wish has a number of its own. */
  readonly #leaving = new Map<WebAppFrame, number>();
  #wishes = 0;
  /** In the order in which they came: a frame that moves within the page is loaded anew. */
  #drawn: WebAppFrame[] = [];
  readonly #onChange: () => void;
  #shown: { opts: NavOptions; frames: WebAppFrame[] } | undefined;

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  /** The frames to draw while `current` is open; drawing the same state again makes no new frame. */
  frames({ opts, leave }: Current): WebAppFrame[] {
    const id = idOf(opts);
    if (this.#shown?.opts !== opts) {
      const { opts: last, frames: lastFrames = [] } = this.#shown ?? {};
      for (const frame of lastFrames) if (!this.#kept.includes(frame)) this.#ask(frame);
      if (opts.h5Resso) this.#end(id);
      const isBack = !opts.h5Resso && !(last && idOf(last) === id);
      this.#shown = { opts, frames: this.#open(id, opts, leave, isBack) };
    }
    const all = new Set([...this.#kept, ...this.#leaving.keys(), ...this.#shown.frames]);
    this.#drawn = [...new Set([...this.#drawn.filter((frame) => all.has(frame)), ...all])];
    return this.#drawn.map((frame) => ({
      ...frame,
      hide: frame.id !== id,
      leaving: this.#leaving.get(frame),
      onGone: () => this.#gone(frame),
    }));
  }

  /** Loads an app ahead of its first use. */
  preload(id: string, url: string | undefined, given: Partial<WebAppFrame>): void {
    if (this.#kept.some((frame) => frame.id === id)) return;
    this.#keep({ ...frameOf(id, url), ...given, onClose: () => this.#remove(id) });
    this.#onChange();
  }

  #open(
    id: string | undefined,
    opts: NavOptions,
    leave: () => void,
    isBack: boolean,
  ): WebAppFrame[] {
    if (!id) return [];
    const leaving = [...this.#leaving.keys()].find((frame) => frame.id === id);
    // Who comes back to an app finds it as he left it. Opened anew, it begins afresh once it has agreed to go.
    if (leaving && isBack) {
      this.#leaving.delete(leaving);
      return [leaving];
    }
    if (leaving) {
      this.#ask(leaving);
      return [];
    }
    if (!opts.url || this.#kept.some((frame) => frame.id === id)) return [];
    const onClose = () => {
      // Out of sight an app can close itself, too: the user stays where he is.
      if (this.#shown && idOf(this.#shown.opts) === id) leave();
      this.#remove(id);
    };
    const frame = { ...frameOf(id, opts.url), ...givenOf(opts), onClose };
    if (opts.token_expire_minutes) this.#keep(frame);
    return [frame];
  }

  #keep(frame: WebAppFrame): void {
    this.#kept.push(frame);
  }

  #forget(id: string | undefined): WebAppFrame | undefined {
    const at = this.#kept.findIndex((frame) => frame.id === id);
    return at < 0 ? undefined : this.#kept.splice(at, 1)[0];
  }

  #ask(frame: WebAppFrame): void {
    this.#wishes += 1;
    this.#leaving.set(frame, this.#wishes);
  }

  #end(id: string | undefined): void {
    const frame = this.#forget(id);
    if (frame) this.#ask(frame);
  }

  #gone(frame: WebAppFrame): void {
    this.#leaving.delete(frame);
    // Whatever is open now begins afresh if this was it.
    if (this.#shown && idOf(this.#shown.opts) === frame.id) this.#shown = undefined;
    this.#onChange();
  }

  #remove(id: string): void {
    this.#forget(id);
    this.#shown = undefined;
    this.#onChange();
  }
}

function frameOf(id: string, url: string | undefined): WebAppFrame {
  return { key: `${id}_${Date.now()}`, id, url, visible: true, hideHead: true };
}
