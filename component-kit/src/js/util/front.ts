/** What letters are typed into. An app in a frame may have a field of its own. */
const TEXT =
  'input:not([type=checkbox], [type=radio], [type=button], [type=submit], [readonly]), textarea, [contenteditable]:not([contenteditable=false]), [role=textbox], iframe, webview';

const PRESSES = ['Enter', ' '];
/** Keys that only change others, and those that an input method takes. */
const PART_OF_TYPING = ['Shift', 'CapsLock', 'Process', 'Unidentified'];

export const takesText = (element: Element | null | undefined): boolean =>
  element?.matches(TEXT) === true;

/** The browser takes the focus from what is hidden only when it draws the page next. */
const isHidden = (element: Element): boolean =>
  element.checkVisibility?.({ visibilityProperty: true }) === false;

export function focused(): HTMLElement | null {
  const { activeElement } = document;
  const hasFocus = activeElement !== document.body && activeElement instanceof HTMLElement;
  return hasFocus && !isHidden(activeElement) ? activeElement : null;
}

/** Panels stay on the page out of sight, with the whole screen that they belong to. */
const isSeen = (element: Element): boolean => element.checkVisibility?.() ?? element.isConnected;

/** Windows that lie beside the screens, like that of a meeting, are mounted apart from them. */
const isBeside = (field: Element, current: Element | null): boolean =>
  current !== null && current.closest('body > *') !== field.closest('body > *');

/** Answers whether the element has the focus now: one that is gone or out of sight can't have it. */
function take(element: HTMLElement | null | undefined): boolean {
  element?.focus({ preventScroll: true });
  return Boolean(element) && document.activeElement === element;
}

interface Height {
  part: HTMLElement;
  height: number;
}

/** How high a box lies, and which part of it says so: the outermost that has a height at all. */
function heightOf(box: HTMLElement): Height | undefined {
  let found: Height | undefined;
  for (let part: HTMLElement | null = box; part; part = part.parentElement) {
    const height = Number.parseInt(getComputedStyle(part).zIndex, 10);
    if (!Number.isNaN(height)) found = { part, height };
  }
  return found;
}

/** Lays a box above another one. Answers how to undo that. */
function raise(box: HTMLElement, below: HTMLElement | undefined): () => void {
  const own = heightOf(box);
  const other = below && heightOf(below);
  if (!own || !other || own.part === other.part || own.height > other.height) return () => {};
  const { style } = own.part;
  const before = style.zIndex;
  style.zIndex = String(other.height + 1);
  return () => {
    style.zIndex = before;
  };
}

interface Layer {
  box: HTMLElement;
  first?: HTMLElement | null;
  /** What came by itself has the keys only once the user has gone there. */
  holdsKeys: boolean;
  lower(): void;
}

/** Gives a layer the keys that it didn't take by itself. Answers whether it had none. */
function hand(layer: Layer | undefined): boolean {
  if (!layer || layer.holdsKeys) return false;
  layer.holdsKeys = true;
  if (!take(layer.first)) take(layer.box);
  return true;
}

/** Whoever presses what a dialog covers has to see the dialog first. */
const isMaskOf = (box: Element, target: Node): boolean =>
  target !== document.body && target.contains(box);

export interface Opening {
  /** What gets the keys back. */
  opener: HTMLElement | null;
  /** What gets them now: the box itself, if there is nothing better. */
  first?: HTMLElement | null;
  /** Nobody has asked for it. */
  isUncalled?: boolean;
}

/**
 * Knows what lies in front. What the user has opened last holds the keys until it closes; then they go
 * back to where they were, unless the closing click has put them elsewhere.
 */
class Front {
  /** Where the user writes. Called when nothing lies in front, and a click, Esc or a menu may have left the keys nowhere. */
  home?: () => void;
  /** The key that was pressed last, or nothing when the pointer was used since. */
  lastKey?: string;
  readonly #layers: Layer[] = [];
  readonly #openers = new WeakMap<Element, HTMLElement>();
  /** Where the user wrote last, unless he has left it by the keys. */
  #field: HTMLElement | null = null;
  /** Where Tab has led him. */
  #ledTo: HTMLElement | null = null;
  /** Letters are coming: they have called nothing. */
  #isTyping = false;
  /** Where the key that is down was pressed. */
  #pressedAt: EventTarget | null = null;
  /** What was pressed last, by the pointer or a key, and all around it. */
  #pressed: EventTarget[] = [];

  constructor() {
    // The kit is also read where there is no page.
    if (typeof document === 'undefined') return;
    // Before everybody else on the page.
    addEventListener('pointerdown', this.#onPointer, true);
    addEventListener('keydown', this.#onKeyDown, true);
    addEventListener('keypress', this.#keepPress, true);
    addEventListener('focusin', this.#onFocus, true);
    addEventListener('beforeinput', this.#onInput, true);
    addEventListener('drop', this.#onHanded, true);
    addEventListener('paste', this.#onHanded, true);
    addEventListener('click', this.settleSoon, true);
    addEventListener('auxclick', this.settleSoon, true);
    addEventListener('keyup', ({ key }) => key === 'Escape' && this.settleSoon(), true);
  }

  /** Whether an element may take the focus by itself: nothing that lies above it holds the keys. */
  isFree(element: Element): boolean {
    const top = this.#top();
    return !top || top.box.contains(element);
  }

  isLedTo = (element: Element): boolean => element === this.#ledTo;

  /** The user goes to another place: what is open now leaves the keys there when it closes. */
  leavePlace(): void {
    for (const { box } of this.#layers) {
      const opener = this.#openers.get(box);
      const isInLayer = this.#layers.some((layer) => opener && layer.box.contains(opener));
      if (!isInLayer) this.#openers.delete(box);
    }
  }

  /**
   * What gets the keys back from whatever opens now. A button of the page that was pressed is no place to
   * write, while in a form one goes on from there.
   */
  opener(): HTMLElement | null {
    const current = focused();
    const field = this.#field;
    const isInForm = current?.matches('input, select') || this.#top() !== undefined;
    const isWriting = field?.isConnected && isSeen(field) && !isBeside(field, current);
    return isWriting && !isInForm && !takesText(current) ? field : current;
  }

  /** Gives the keys to a box that has opened. Answers how to close it. */
  open(box: HTMLElement, { opener, first, isUncalled = false }: Opening): () => void {
    const holdsKeys = !isUncalled && !this.#isTyping;
    const layer = { box, first, holdsKeys, lower: raise(box, this.#layers.at(-1)?.box) };
    this.#layers.push(layer);
    if (opener && !box.contains(opener)) this.#openers.set(box, opener);
    const isInside = box.contains(focused());
    if (!holdsKeys) isInside && take(opener);
    else if (!isInside && !take(first)) take(box);
    return () => this.#close(layer);
  }

  #close(layer: Layer): void {
    this.#layers.splice(this.#layers.indexOf(layer), 1);
    layer.lower();
    if (!this.#isElsewhere(layer.box)) this.#giveBack(layer.box);
    this.settleSoon();
  }

  /** Whether the user has gone from the box to another place. */
  #isElsewhere(box: HTMLElement): boolean {
    const current = focused();
    if (!current || box.contains(current)) return false;
    const isInLayer = this.#layers.some((layer) => layer.box.contains(current));
    // A button beside it that was pressed is no place to write.
    return isInLayer || takesText(current) || !takesText(this.#openers.get(box));
  }

  /** An opener may be gone by now, like the entry of a menu: then it is the menu's own opener's turn. */
  #giveBack(box: HTMLElement): void {
    let opener = this.#openers.get(box);
    while (opener) {
      if (this.isFree(opener) && take(opener)) return;
      let at: HTMLElement | null = opener;
      while (at && !this.#openers.has(at)) at = at.parentElement;
      opener = at ? this.#openers.get(at) : undefined;
    }
    // What closes may still be seen while it goes.
    if (!take(this.#top()?.box) && box.contains(document.activeElement)) focused()?.blur();
  }

  #top(): Layer | undefined {
    return this.#layers.findLast(({ box, holdsKeys }) => holdsKeys && isSeen(box));
  }

  readonly #onPointer = (event: Event): void => {
    const { target } = event;
    this.#pressed = event.composedPath();
    this.lastKey = undefined;
    this.#ledTo = null;
    this.#isTyping = false;
    const isPressed = ({ box }: Layer) =>
      target instanceof Node && (box.contains(target) || isMaskOf(box, target));
    hand(this.#layers.findLast(isPressed));
  };

  readonly #onKeyDown = (event: KeyboardEvent): void => {
    const { key, repeat, target } = event;
    this.#pressed = event.composedPath();
    this.lastKey = key;
    if (!PART_OF_TYPING.includes(key)) this.#isTyping = false;
    if (!repeat) this.#pressedAt = target;
    this.#keepPress(event);
    if (key === 'Tab') this.#goToNewest(event);
    // A button that is disabled while it works has lost the focus to the page.
    if (!focused()) take(this.#top()?.box);
  };

  /** A key that is held down does nothing where the focus has come to meanwhile. */
  readonly #keepPress = (event: KeyboardEvent): void => {
    if (!PRESSES.includes(event.key) || event.target === this.#pressedAt) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  /** Tab leads into what came by itself. */
  #goToNewest(event: KeyboardEvent): void {
    if (!hand(this.#layers.findLast(({ box }) => isSeen(box)))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  }

  readonly #onFocus = ({ target }: Event): void => {
    if (!(target instanceof HTMLElement)) return;
    if (this.lastKey === 'Tab') this.#ledTo = target;
    if (takesText(target)) this.#field = target;
    else if (this.lastKey !== undefined) this.#field = null;
  };

  readonly #onInput = ({ data }: InputEvent): void => {
    if (data) this.#isTyping = true;
  };

  /** Files come from another program, without a key or a click here. What they open is for the user's next key. */
  readonly #onHanded = (): void => {
    this.#isTyping = false;
  };

  /**
   * Leads keys that are left nowhere to where they belong, once everybody has done what the click or the key
   * is for. Whatever goes by itself may take them along, too.
   */
  readonly settleSoon = (): void => {
    setTimeout(() => {
      const top = this.#top();
      if (!focused()) take(top?.box ?? this.#leftAround());
      if (!top) this.home?.();
    });
  };

  /**
   * A button may be gone once it is pressed, while the window around it is still used. What is still there
   * has been left on purpose.
   */
  #leftAround(): HTMLElement | undefined {
    const [pressed, ...around] = this.#pressed;
    if (pressed instanceof Element && !isHidden(pressed)) return;
    return around
      .filter((one) => one instanceof HTMLElement)
      .find((one) => one.matches('[tabindex]') && !isHidden(one));
  }
}

const SHARED = Symbol.for('component-kit.front');

interface Shared {
  [SHARED]?: Front;
}

const shared: Shared & typeof globalThis = globalThis;

/** Each script of the page carries its own copy of this module: they all use what came first. */
shared[SHARED] ??= new Front();
export const front = shared[SHARED];
