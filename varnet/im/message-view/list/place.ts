/** What stood where on the screen. By its lower edge: the time above a message comes and goes. */
type Held = readonly { element: Element; bottom: number }[];

/** So near to the end, the user wants to see what comes next. */
const NEAR_END_PX = 24;

const ITEMS = '.im-content-list-item';

/**
 * What the user reads stays where it is. The browser sees to that while pictures load and windows change
 * their size, except at both ends: at the end of the list the user follows it, and at its very beginning,
 * or when messages change their places, this class puts back what was in view.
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
   * What the browser doesn't do: at the end, whatever changes its size, the user stays there. `onShown` runs
   * when the list comes back from behind another panel.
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
   * After each movement. Only who moves up leaves the end: the end itself moves away when the window gets
   * smaller, or a message grows. What moves the list together with its size is the zoom. A list that ends
   * before the newest message has no end to follow.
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
   * To be asked before the list changes. The browser tells of a movement only in the next frame: what comes
   * until then must not fetch back who has just left the end.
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
