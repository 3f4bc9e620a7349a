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
  readonly #onChange: () => void;
  #shown: { opts: NavOptions; frames: WebAppFrame[] } | undefined;

  constructor(onChange: () => void) {
    this.#onChange = onChange;
  }

  /** The frames to draw while `current` is open; drawing the same state again makes no new frame. */
  frames({ opts, leave }: Current): WebAppFrame[] {
    const id = idOf(opts);
    if (this.#shown?.opts !== opts) this.#shown = { opts, frames: this.#open(id, opts, leave) };
    const { frames } = this.#shown;
    const all = [...this.#kept, ...frames.filter((frame) => !this.#kept.includes(frame))];
    return all.map((frame) => ({ ...frame, hide: frame.id !== id }));
  }

  /** Loads an app ahead of its first use. */
  preload(id: string, url: string | undefined, given: Partial<WebAppFrame>): void {
    if (this.#kept.some((frame) => frame.id === id)) return;
    this.#keep({ ...frameOf(id, url), ...given, onClose: () => this.#remove(id) });
    this.#onChange();
  }

  #open(id: string | undefined, opts: NavOptions, leave: () => void): WebAppFrame[] {
    if (!id) return [];
    if (opts.h5Resso) this.#forget(id);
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

  #forget(id: string): void {
    const at = this.#kept.findIndex((frame) => frame.id === id);
    if (at >= 0) this.#kept.splice(at, 1);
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
