/**
 * Where messages stood on the screen: by their lower edges, since the time above a message comes
 * and goes.
 */
type Held = readonly { element: Element; bottom: number }[];

/** This near to the end, the user counts as being there, and follows new messages. */
const NEAR_END_PX = 24;

const ITEMS = '.im-content-list-item';

/**
 * Keeps what the user reads in its place. The browser does that itself while pictures load or the
 * window is resized, except at both ends of the list and when messages move. There, this class puts
 * back what was in view, or follows the end.
 */
export class ReadingPlace {
  box: HTMLElement | null = null;
  /** The user is at the end, and stays there whatever comes. */
  isFollowing = true;
  #seenTop = 0;
  #seenSize = '';

  readonly setBox = (box: HTMLElement | null): void => {
    this.box = box;
  };

  get top(): number {
    return this.box?.scrollTop ?? 0;
  }

  /** How far one can scroll. */
  get range(): number {
    return this.box ? this.box.scrollHeight - this.box.clientHeight : 0;
  }

  get #size(): string {
    return `${this.box?.clientWidth} ${this.box?.clientHeight}`;
  }

  get distanceToEnd(): number {
    return this.range - this.top;
  }

  /** Another panel of the client is shown. */
  get isHidden(): boolean {
    return !this.box?.clientHeight;
  }

  /**
   * Keeps the user at the end when the list or its content changes size, which the browser doesn't
   * do. `onShown` runs when the list is shown again after another tab.
   */
  watch(onShown: () => void): () => void {
    let wasHidden = this.isHidden;
    const observer = new ResizeObserver(() => {
      if (this.follows()) this.toEnd();
      if (wasHidden && !this.isHidden) onShown();
      wasHidden = this.isHidden;
    });
    if (this.box) observer.observe(this.box);
    if (this.box?.firstElementChild) observer.observe(this.box.firstElementChild);
    return () => observer.disconnect();
  }

  /**
   * Called after each movement. The user leaves the end only by scrolling up: if the end moved
   * away, the window got smaller or a message grew, and if the size changed too, it was the zoom.
   * Without the newest message, the list has no end to follow.
   */
  look(hasNewest: boolean): void {
    const size = this.#size;
    if (this.distanceToEnd < NEAR_END_PX) this.isFollowing = hasNewest;
    else if (this.top < this.#seenTop && size === this.#seenSize) this.isFollowing = false;
    this.#seenTop = this.top;
    this.#seenSize = size;
  }

  /** After the user has opened up a message: he reads on from where he is, unless the end is still there. */
  stay(): void {
    if (this.distanceToEnd >= NEAR_END_PX) this.isFollowing = false;
  }

  /**
   * Whether the user follows the end; to be asked before the list changes. Looks at the present
   * `scrollTop`, since scroll events come a frame late: a user who has just scrolled up must not be
   * taken back.
   */
  follows(): boolean {
    if (this.isFollowing && this.top < this.#seenTop) this.look(true);
    return this.isFollowing;
  }

  toEnd(): void {
    this.isFollowing = true;
    if (!this.box) return;
    // The end may lie between two pixels. To ask where it is now would lay out the whole page again.
    this.#seenTop = this.range - 1;
    this.#seenSize = this.#size;
    this.box.scrollTop = this.box.scrollHeight;
  }

  /** Brings the lower edge of an element to that of the box. */
  show(element: Element): void {
    if (!this.box) return;
    this.isFollowing = false;
    const { bottom } = this.box.getBoundingClientRect();
    this.box.scrollTop += element.getBoundingClientRect().bottom - bottom;
  }

  /** To be called before messages come or go, and its answer to be given to `keep` after it. */
  hold(): Held {
    if (!this.box || this.follows()) return [];
    const { top, bottom } = this.box.getBoundingClientRect();
    return [...this.box.querySelectorAll(ITEMS)]
      .map((element) => ({ element, rect: element.getBoundingClientRect() }))
      .filter(({ rect }) => rect.bottom > top && rect.top < bottom)
      .map(({ element, rect }) => ({ element, bottom: rect.bottom }));
  }

  keep(held: Held): void {
    const stayed = held.find(({ element }) => element.isConnected);
    if (this.isFollowing) this.toEnd();
    else if (this.box && stayed) {
      this.box.scrollTop += stayed.element.getBoundingClientRect().bottom - stayed.bottom;
    }
  }
}
