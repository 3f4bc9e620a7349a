/** What any frame of a page tells the host. */
export type FrameNews =
  /** Somebody wants a window for the address. */
  | ['open', url: string]
  | ['menu', FrameMenu]
  /** Keys of the application menu, in the spelling that we were given. */
  | ['keys', string]
  /** A key that belongs to the menu over the frame. */
  | ['menu-key', string]
  /** The page has put something on the clipboard. */
  | ['copied'];

export interface FrameMenu {
  /** Within the frame, until the host knows where that lies. */
  x: number;
  y: number;
  srcURL: string;
  mediaType: 'none' | 'image' | 'audio' | 'video' | 'canvas';
  isEditable: boolean;
  selectionText: string;
  titleText: string;
  editFlags: Electron.EditFlags;
}

/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: hands calls of
 * `window.open` to the script that watches the frame, and lets those through that it doesn't take.
 */
export function handOverOpens(channel: string): void {
  const { open } = window;
  window.open = (url, name, features) => {
    const detail = [String(url ?? 'about:blank'), name ?? ''];
    const isTaken = !dispatchEvent(new CustomEvent(channel, { detail, cancelable: true }));
    return isTaken ? null : open.call(window, url, name, features);
  };
}

/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: the engine hands each
 * line of a console to the host, and the user's keys wait meanwhile. Nobody reads more than a few hundred at once.
 */
export function calmConsole(): void {
  if (location.protocol === 'file:') return;
  const MOST_LINES = 300;
  const { apply } = Reflect;
  const now = performance.now.bind(performance);
  let lines = 0;
  let begin = 0;
  // `console.context` makes new consoles, which wouldn't have this limit.
  Reflect.deleteProperty(console, 'context');
  for (const [name, write] of Object.entries(console)) {
    if (typeof write !== 'function') continue;
    Reflect.set(console, name, (...values: unknown[]) => {
      const time = now();
      if (time - begin > 1000) {
        begin = time;
        lines = 0;
      }
      lines += 1;
      return lines > MOST_LINES ? undefined : apply(write, console, values);
    });
  }
}

/**
 * Runs in every frame before its own code, from its source text, in the frame's own world: a page prints once as it
 * likes, since reports do so while they load. Each further time needs a click, or nobody would get out of the dialogs.
 */
export function limitPrints(): void {
  const LIMIT = '__desktopPrintLimit';
  const CLICK_COUNTS_MS = 5000;
  const { print, addEventListener } = window;
  const { apply } = Reflect;

  function makeLimit() {
    const isOurs = location.protocol === 'file:';
    const { userActivation } = navigator;
    const isActive = Object.getOwnPropertyDescriptor(UserActivation.prototype, 'isActive')?.get;
    const now = performance.now.bind(performance);
    // Frames of others within the page have none of their own: it could hold any number.
    let isFree = [...location.ancestorOrigins].every((origin) => origin.startsWith('file:'));
    let clickedAt = Number.NEGATIVE_INFINITY;
    let printedAt = Number.NEGATIVE_INFINITY;

    const wasClicked = () => isActive !== undefined && apply(isActive, userActivation, []);
    const note = ({ isTrusted }: Event) => {
      // The engine doesn't count Esc, with which users leave the dialogs.
      if (isTrusted && wasClicked()) clickedAt = now();
    };
    return Object.freeze({
      hear(frame: Window, type: string): void {
        apply(addEventListener, frame, [type, note, true]);
      },
      mayPrint(): boolean {
        if (isOurs) return true;
        // A report may come long after its click. Of clicks in frames of others, only the engine knows.
        const isAsked =
          clickedAt > printedAt || (now() - printedAt > CLICK_COUNTS_MS && wasClicked());
        if (!isAsked && !isFree) return false;
        if (!isAsked) isFree = false;
        printedAt = now();
        return true;
      },
    });
  }

  // Many pages make a new frame for each print, which no click has reached: the outermost frame of an origin decides
  // for those within it, which are the ones that see their `frameElement`.
  const limit: ReturnType<typeof makeLimit> =
    (window.frameElement && Reflect.get(window.parent, LIMIT)) || makeLimit();
  Object.defineProperty(window, LIMIT, { value: limit });
  // Nothing here relies on arrays of the outermost frame, which its scripts may have changed by now.
  for (const type of ['pointerdown', 'click', 'keydown']) limit.hear(window, type);
  window.print = () => {
    if (limit.mayPrint()) apply(print, window, []);
  };
}

/**
 * Runs before the code of every frame, from its source text, in a world where the frame's scripts can't
 * reach it: tells the host of requests for new windows and of right clicks, so that neither the engine's
 * windows nor its menu appear. Only what the user does counts, not events that a script makes up.
 */
export function watchFrame(
  tell: (...news: FrameNews) => void,
  openChannel: string,
  menuKeys: string[],
  browserKeys: string,
): void {
  const MEDIA = { IMG: 'image', AUDIO: 'audio', VIDEO: 'video', CANVAS: 'canvas' } as const;

  const isOtherWindow = (name: string) =>
    !['', '_self', '_top', '_parent', window.name].includes(name) && !(name in window.frames);

  /** Pages of our own also open what a notice or another program asks for. */
  const isOurs = window === window.top && location.protocol === 'file:';
  /**
   * For how long the engine lets a page open windows after a click, also after one in a frame
   * within the page.
   */
  const CLICK_COUNTS_MS = 5000;
  let clickedAt = 0;
  let openedAt = 0;
  for (const type of ['pointerdown', 'click', 'keydown']) {
    const note = ({ isTrusted }: Event) => {
      if (isTrusted) clickedAt = performance.now();
    };
    window.addEventListener(type, note, true);
  }

  /** One window for each click, as in a browser. */
  function mayOpen(): boolean {
    if (isOurs) return true;
    const isFresh = clickedAt > openedAt || performance.now() - openedAt > CLICK_COUNTS_MS;
    if (!navigator.userActivation.isActive || !isFresh) return false;
    openedAt = performance.now();
    return true;
  }

  function ask(url: string): void {
    if (mayOpen()) tell('open', new URL(url, document.baseURI).href);
  }

  window.addEventListener(openChannel, (event) => {
    const [url, name] = [(event as CustomEvent).detail].flat().map(String);
    if (name && !isOtherWindow(name)) return;
    event.preventDefault();
    ask(url ?? '');
  });

  // Other programs: the engine would ask in words of its own, or show an error in place of the frame.
  const OF_PAGES = /^(?:https?|file|about|blob|data|javascript|chrome(?:-error)?):/;
  window.navigation.addEventListener('navigate', (event) => {
    const { url } = event.destination;
    if (OF_PAGES.test(url) || event.defaultPrevented) return;
    event.preventDefault();
    ask(url);
  });

  /** Runs after the page's own listeners, so that a page can still call the action off. */
  function onLast<Type extends 'click' | 'auxclick' | 'contextmenu' | 'keydown'>(
    type: Type,
    act: (event: WindowEventMap[Type]) => void,
  ): void {
    window.addEventListener(type, () => window.addEventListener(type, act, { once: true }), true);
  }

  const pathOf = (event: Event) =>
    event.composedPath().filter((node): node is HTMLElement => node instanceof HTMLElement);

  const linkIn = (path: HTMLElement[]) =>
    path.find(
      (node): node is HTMLAnchorElement => node instanceof HTMLAnchorElement && !!node.href,
    );

  function openLink(event: MouseEvent): void {
    const link = linkIn(pathOf(event));
    if (!link || link.download || event.defaultPrevented || event.button === 2) return;
    const isAside = event.button === 1 || event.ctrlKey || event.metaKey || event.shiftKey;
    if (!isAside && !isOtherWindow(link.target)) return;
    event.preventDefault();
    ask(link.href);
  }
  onLast('click', openLink);
  onLast('auxclick', openLink);

  function describe(event: MouseEvent): FrameMenu {
    const path = pathOf(event);
    const media = path.find((node) => node.tagName in MEDIA);
    const field = path.find(
      (node) =>
        node.isContentEditable ||
        node instanceof HTMLTextAreaElement ||
        (node instanceof HTMLInputElement && node.selectionStart !== null),
    );
    const isEditable = field !== undefined && !(field as HTMLInputElement).readOnly;
    const chosen =
      field instanceof HTMLInputElement || field instanceof HTMLTextAreaElement
        ? field.value.slice(field.selectionStart ?? 0, field.selectionEnd ?? 0)
        : String(window.getSelection() ?? '');
    const can = (command: string) => document.queryCommandEnabled(command);
    return {
      x: Math.round(event.clientX),
      y: Math.round(event.clientY),
      srcURL: media instanceof HTMLImageElement ? media.currentSrc || media.src : '',
      mediaType: media ? MEDIA[media.tagName as keyof typeof MEDIA] : 'none',
      isEditable,
      selectionText: chosen,
      titleText: path.find((node) => node.title)?.title ?? '',
      editFlags: {
        canUndo: can('undo'),
        canRedo: can('redo'),
        canCut: isEditable && chosen !== '',
        canCopy: chosen !== '',
        canPaste: isEditable,
        canDelete: isEditable && chosen !== '',
        canSelectAll: true,
        canEditRichly: field?.isContentEditable ?? false,
      },
    };
  }

  onLast('contextmenu', (event) => {
    if (event.defaultPrevented || !event.isTrusted) return;
    event.preventDefault();
    tell('menu', describe(event));
  });

  // While a menu is open over the frame, which keeps the focus, the host has `hasMenu` set in this world.
  window.addEventListener(
    'keydown',
    (event) => {
      if (!event.isTrusted || !Reflect.get(globalThis, 'hasMenu')) return;
      event.preventDefault();
      event.stopImmediatePropagation();
      tell('menu-key', event.key);
    },
    true,
  );

  function spell(event: KeyboardEvent): string {
    const key = event.key.toLowerCase();
    // A sign such as "?" already implies the Shift key.
    const isSign = key.length === 1 && key.toUpperCase() === key;
    const held = { alt: event.altKey, ctrl: event.ctrlKey, meta: event.metaKey };
    const modifiers = Object.entries({ ...held, shift: event.shiftKey && !isSign });
    return [...modifiers.filter(([, isHeld]) => isHeld).map(([name]) => name), key].join('+');
  }

  const ofBrowser = new RegExp(browserKeys);

  onLast('keydown', (event) => {
    const keys = spell(event);
    if (event.defaultPrevented || !event.isTrusted) return;
    const isOfMenu = menuKeys.includes(keys);
    if (isOfMenu || ofBrowser.test(keys)) event.preventDefault();
    if (isOfMenu) tell('keys', keys);
  });

  // The buttons "back" and "forward" of a mouse.
  window.addEventListener('mouseup', (event) => event.button > 2 && event.preventDefault(), true);

  // Keeps Ctrl and the wheel from zooming the page past the host. The listener is only added while
  // Ctrl is held, since the page's scrolling has to wait for it.
  const keepZoom = (event: WheelEvent) => event.preventDefault();
  const watchWheel = ({ ctrlKey }: { ctrlKey?: boolean }) => {
    if (ctrlKey) window.addEventListener('wheel', keepZoom, { passive: false });
    else window.removeEventListener('wheel', keepZoom);
  };
  for (const type of ['keydown', 'keyup', 'mousemove'] as const) {
    window.addEventListener(type, watchWheel, true);
  }

  for (const type of ['copy', 'cut']) {
    // The engine fills the clipboard only after this event.
    window.addEventListener(type, ({ isTrusted }) => isTrusted && setTimeout(() => tell('copied')));
  }
}
