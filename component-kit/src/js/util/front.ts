/** What letters are typed into. An app in a frame may have a field of its own. */
const TEXT =
  'input:not([type=checkbox], [type=radio], [type=button], [type=submit], [readonly]), textarea, [contenteditable]:not([contenteditable=false]), [role=textbox], iframe, webview';

const PRESSES = ['Enter', ' '];
/** Keys that only change others, and those that an input method takes. */
const PART_OF_TYPING = ['Shift', 'CapsLock', 'Process', 'Unidentified'];

export const takesText = (element: Element | null | undefined): boolean =>
  element?.matches(TEXT) === true;

/**
 * Hidden elements can't have the focus, but the browser only takes it away when it draws the page
 * next.
 */
const isHidden = (element: Element): boolean =>
  element.checkVisibility?.({ visibilityProperty: true }) === false;

export function focused(): HTMLElement | null {
  const { activeElement } = document;
  const hasFocus = activeElement !== document.body && activeElement instanceof HTMLElement;
  return hasFocus && !isHidden(activeElement) ? activeElement : null;
}

/** Panels of a screen that is out of sight stay on the page. */
const isSeen = (element: Element): boolean => element.checkVisibility?.() ?? element.isConnected;

/**
 * Whether a field belongs to another window, such as that of a meeting: those are mounted beside
 * the screens.
 */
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

/** The z-index of a box, with the element that sets it: the outermost one that has a z-index. */
function heightOf(box: HTMLElement): Height | undefined {
  let found: Height | undefined;
  for (let part: HTMLElement | null = box; part; part = part.parentElement) {
    const height = Number.parseInt(getComputedStyle(part).zIndex, 10);
    if (!Number.isNaN(height)) found = { part, height };
  }
  return found;
}

/** Answers how to undo it. */
function setHeight({ style }: HTMLElement, height: number): () => void {
  const before = style.zIndex;
  style.zIndex = String(height);
  return () => {
    style.zIndex = before;
  };
}

/** Lays a box above another one. Answers how to undo that. */
function raise(box: HTMLElement, below: HTMLElement | undefined): () => void {
  const own = heightOf(box);
  const other = below && heightOf(below);
  if (!own || !other || own.part === other.part || own.height > other.height) return () => {};
  return setHeight(own.part, other.height + 1);
}

interface Layer {
  box: HTMLElement;
  first?: HTMLElement | null;
  /** False for a layer that opened by itself, until the user has gone there. */
  holdsKeys: boolean;
  /** It lies below a window, which has the keys. */
  isCovered?: boolean;
  /** Takes back what was done to its height. */
  lower(): void;
}

const isInFront = ({ box, isCovered }: Layer): boolean => !isCovered && isSeen(box);

/** Gives the focus to a layer that opened by itself. Answers whether it didn't have it yet. */
function hand(layer: Layer | undefined): boolean {
  if (!layer || layer.holdsKeys) return false;
  layer.holdsKeys = true;
  if (!take(layer.first)) take(layer.box);
  return true;
}

/** Whether the pressed element is the mask around a dialog. */
const isMaskOf = (box: Element, target: Node): boolean =>
  target !== document.body && target.contains(box);

export interface Opening {
  /** What gets the focus back after closing. */
  opener: HTMLElement | null;
  /** What gets the focus now; by default the box itself. */
  first?: HTMLElement | null;
  /** The box opens by itself, not by the user's action. */
  isUncalled?: boolean;
}

/**
 * Knows which layer is in front. The layer that the user has opened last has the focus until it
 * closes. Then the focus goes back to where it was, unless the closing click has moved it.
 */
class Front {
  /**
   * Puts the focus where the user writes. Called if no layer is open, and a click, Esc or a menu
   * may have left nothing focused.
   */
  home?: () => void;
  /**
   * Puts the focus into something that lies above all dialogs, while there is such a thing. Called when Tab leaves a
   * dialog, with what it goes through there: from above, Tab leads back to the first, and Shift+Tab to the last.
   */
  goBeside?: (stops: readonly HTMLElement[]) => void;
  /** The key that was pressed last, or nothing when the pointer was used since. */
  lastKey?: string;
  readonly #layers: Layer[] = [];
  readonly #openers = new WeakMap<Element, HTMLElement>();
  /** The text field that had the focus last, unless the user has left it by the keyboard. */
  #field: HTMLElement | null = null;
  /** The element that Tab has led to. */
  #ledTo: HTMLElement | null = null;
  /** The user is typing text: what opens now opens by itself. */
  #isTyping = false;
  /** The element that had the focus when the key that is held down was pressed. */
  #pressedAt: EventTarget | null = null;
  /** The element that was pressed last, by the pointer or a key, with all its parents. */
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
    addEventListener('drop', this.expectCall, true);
    addEventListener('paste', this.expectCall, true);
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

  /**
   * What opens next is the user's own action, although he may have typed just before: he has dropped
   * or pasted files, or chosen something in a menu of the system, whose keys and clicks the page
   * doesn't get.
   */
  readonly expectCall = (): void => {
    this.#isTyping = false;
  };

  /** The user goes to another place: what is open now leaves the keys there when it closes. */
  leavePlace(): void {
    for (const { box } of this.#layers) {
      const opener = this.#openers.get(box);
      const isInLayer = this.#layers.some((layer) => opener && layer.box.contains(opener));
      if (!isInLayer) this.#openers.delete(box);
    }
  }

  /**
   * What gets the focus back from an overlay that opens now. After a click on a button of the page,
   * that is the text field from before; in a form, the button.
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

  /**
   * For a window beside which the user can go on working, such as that of a meeting: what is open by now goes below it
   * and leaves it the keys, until the result is called. What opens later lies above it.
   */
  cover(box: HTMLElement): () => void {
    const height = heightOf(box)?.height ?? 0;
    const covered = [...this.#layers];
    for (const [at, layer] of covered.entries()) {
      layer.isCovered = true;
      const own = heightOf(layer.box);
      if (!own || own.height < height) continue;
      const { lower } = layer;
      const restore = setHeight(own.part, height - covered.length + at);
      layer.lower = () => {
        restore();
        lower();
      };
    }
    return () => {
      for (const layer of covered) layer.isCovered = false;
      this.settleSoon();
    };
  }

  #close(layer: Layer): void {
    this.#layers.splice(this.#layers.indexOf(layer), 1);
    layer.lower();
    const isBelow = layer.isCovered && !layer.box.contains(focused());
    if (!isBelow && !this.#isElsewhere(layer.box)) this.#giveBack(layer.box);
    this.settleSoon();
  }

  /** Whether the user has gone from the box to another place. */
  #isElsewhere(box: HTMLElement): boolean {
    const current = focused();
    if (!current || box.contains(current)) return false;
    const isInLayer = this.#layers.some((layer) => layer.box.contains(current));
    // If the focus is on a button beside the box, but came from a text field, it still goes back
    // there.
    return isInLayer || takesText(current) || !takesText(this.#openers.get(box));
  }

  /**
   * Gives the focus back to the opener. If that is gone, like the entry of a menu, the menu's own
   * opener gets it.
   */
  #giveBack(box: HTMLElement): void {
    let opener = this.#openers.get(box);
    while (opener) {
      if (this.isFree(opener) && take(opener)) return;
      let at: HTMLElement | null = opener;
      while (at && !this.#openers.has(at)) at = at.parentElement;
      opener = at ? this.#openers.get(at) : undefined;
    }
    // A closing box may still be visible, and must not keep the focus.
    if (!take(this.#top()?.box) && box.contains(document.activeElement)) focused()?.blur();
  }

  #top(): Layer | undefined {
    return this.#layers.findLast((layer) => layer.holdsKeys && isInFront(layer));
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
    // A button that is disabled while it works loses the focus to the page: the front layer takes
    // it.
    if (!focused()) take(this.#top()?.box);
  };

  /**
   * If the focus moves while a key is held down, its repeats must not press what has the focus now.
   */
  readonly #keepPress = (event: KeyboardEvent): void => {
    if (!PRESSES.includes(event.key) || event.target === this.#pressedAt) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  /** Tab moves the focus into a layer that opened by itself. */
  #goToNewest(event: KeyboardEvent): void {
    if (!hand(this.#layers.findLast(isInFront))) return;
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

  /**
   * If nothing has the focus after a click, a key or a closing layer, gives it to the front layer,
   * or to where the user writes. Waits until all other handlers have run.
   */
  readonly settleSoon = (): void => {
    setTimeout(() => {
      const top = this.#top();
      if (!focused()) take(top?.box ?? this.#leftAround());
      if (!top && !this.#layers.some(({ isCovered }) => isCovered)) this.home?.();
    });
  };

  /**
   * If the pressed button is gone, the nearest element around it that can have the focus. If it is
   * still there, the user has left the focus on purpose.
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
