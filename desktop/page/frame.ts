/** What any frame of a page tells the host. */
export type FrameNews =
  /** Somebody wants a window for the address. Pages of others get one for each click of their users. */
  | ['open', url: string, needsClick: boolean]
  | ['menu', FrameMenu]
  /** Keys of the application menu, in the spelling that we were given. */
  | ['keys', string]
  /** A key that belongs to the menu over the frame. */
  | ['menu-key', string]
  /** Fingers on a touchpad have enlarged the page beyond its window. */
  | ['pinched']
  /** The page has put something on the clipboard. */
  | ['copied']
  /** The frame would like to print, and whether it may is for the frames around it to say. */
  | ['print']
  /** Whether the frame may print once more. */
  | ['may-print', boolean];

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
 * Runs in every frame before its own code, from its source text, in the frame's own world: tells the script that watches
 * the frame of calls of `window.open`, and of forms that a script sends, and lets those through that it doesn't take.
 */
export function handOver(openChannel: string, submitChannel: string): void {
  const { open } = window;
  const { submit } = HTMLFormElement.prototype;
  const { apply } = Reflect;

  let outermost: Window = window;
  while (outermost.frameElement) outermost = outermost.parent;
  // To an app in a tab of ours, its own frame is the whole window.
  const isApp = outermost.location.ancestorOrigins[0]?.startsWith('file:');

  window.open = (url, name, features) => {
    const isTop = isApp && outermost === window && /^_(top|parent)$/i.test(String(name));
    const target = isTop ? '_self' : name;
    const detail = [String(url ?? ''), String(target ?? '')];
    const isTaken = !dispatchEvent(new CustomEvent(openChannel, { detail, cancelable: true }));
    if (isTaken) return null;
    // The engine looks for a name within this frame first, and then in all apps.
    const place = /^(_.*)?$/.test(String(target ?? '')) ? window : outermost;
    return open.call(place, url, target, features);
  };
  HTMLFormElement.prototype.submit = function (): void {
    this.dispatchEvent(new Event(submitChannel, { bubbles: true, composed: true }));
    apply(submit, this, []);
  };
  if (!isApp) return;
  // The engine forbids a frame that nobody has touched to lead the whole window on, and names the address only here.
  window.addEventListener('error', ({ message }) => {
    const [, url] = /navigate the target frame to '(https?:.*)'\.$/.exec(message) ?? [];
    if (url && url !== outermost.location.href) outermost.location.href = url;
  });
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
 * Runs before the code of every frame, from its source text, in a world where the frame's scripts can't
 * reach it: tells the host of requests for new windows and of right clicks, so that neither the engine's
 * windows nor its menu appear. Only what the user does counts, not events that a script makes up.
 */
export function watchFrame(
  tell: (...news: FrameNews) => void,
  openChannel: string,
  submitChannel: string,
  menuKeys: string[],
  browserKeys: string,
): void {
  const MEDIA = { IMG: 'image', AUDIO: 'audio', VIDEO: 'video', CANVAS: 'canvas' } as const;

  /** Pages of our own also open what a notice or another program asks for. */
  const isOurs = window === window.top && location.protocol === 'file:';

  function ask(url: string): void {
    if (!isOurs && !navigator.userActivation.isActive) return;
    tell('open', new URL(url, document.baseURI).href, !isOurs);
  }

  /** The outermost frame that isn't ours: to an app in a tab, it is the whole window. */
  function findApp(): Window {
    let app: Window = window;
    for (const origin of location.ancestorOrigins) {
      if (origin.startsWith('file:')) break;
      app = app.parent;
    }
    return app;
  }

  const app = findApp();
  /** The outermost frame in which our scripts may act for the app. */
  let outermost: Window = window;
  while (outermost.frameElement) outermost = outermost.parent;

  function isCalled(frame: Window, name: string): boolean {
    try {
      return frame.name === name;
    } catch {
      // Another site's frame has its name only for the page around it.
    }
    try {
      return Reflect.get(frame.parent, name) === frame;
    } catch {
      return false;
    }
  }

  function findWithin(view: Window, name: string): Window | undefined {
    if (isCalled(view, name)) return view;
    for (let at = 0; at < view.length; at += 1) {
      const frame = view[at];
      const found = frame && findWithin(frame, name);
      if (found) return found;
    }
    return undefined;
  }

  /** The frame of this app that a target means; none if it asks for a new window. */
  function findFrame(target: string): Window | undefined {
    const name = target.toLowerCase();
    if (name === '' || name === '_self') return window;
    if (name === '_top') return app;
    if (name === '_parent') return window === app ? app : window.parent;
    return findWithin(window, target) ?? findWithin(app, target);
  }

  const baseTarget = () => document.querySelector<HTMLBaseElement>('base[target]')?.target ?? '';

  /** By what name the engine finds the app's own frame, if it is told at all. It takes our page for the whole window. */
  function nameOfApp(): string {
    if (app === window) return '_self';
    if (app === window.parent) return '_parent';
    try {
      app.name ||= `app-${Math.random()}`;
      return app.name;
    } catch {
      // Another site's frame only has `_top`, which the host sees to.
      return '_top';
    }
  }

  /** Leads a link or a form that wants the whole window to the app's own frame. */
  function keepInApp(element: Element, attribute: 'target' | 'formtarget', target: string): void {
    if (app === window.top || target === '' || findFrame(target) !== app) return;
    const before = element.getAttribute(attribute);
    element.setAttribute(attribute, nameOfApp());
    // The engine reads it after all listeners.
    setTimeout(() => {
      if (before === null) element.removeAttribute(attribute);
      else element.setAttribute(attribute, before);
    });
  }

  window.addEventListener(openChannel, (event) => {
    const [url = '', name = ''] = [(event as CustomEvent).detail].flat().map(String);
    if (name && findFrame(name)) return;
    event.preventDefault();
    // Many pages open an empty window first, for a form of theirs.
    if (url) ask(url);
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
  function onLast<Type extends 'click' | 'auxclick' | 'submit' | 'contextmenu' | 'keydown'>(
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
    const target = link.target || baseTarget();
    const isForFrame = !isAside && findFrame(target) !== undefined;
    if (isForFrame && /^(_.*)?$/.test(target)) {
      keepInApp(link, 'target', target);
      return;
    }
    event.preventDefault();
    // The engine looks for a name within the calling frame first, and then in all apps.
    if (isForFrame) outermost.open(link.href, target);
    else ask(link.href);
  }
  onLast('click', openLink);
  onLast('auxclick', openLink);

  function sendForm(event: Event): void {
    const [form] = event.composedPath();
    if (!(form instanceof HTMLFormElement) || event.defaultPrevented) return;
    const button = event instanceof SubmitEvent ? event.submitter : null;
    const own = button?.getAttribute('formtarget');
    if (button && own) keepInApp(button, 'formtarget', own);
    else keepInApp(form, 'target', form.target || baseTarget());
  }
  onLast('submit', sendForm);
  window.addEventListener(submitChannel, sendForm);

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

  // Apps may see to such fingers themselves, so they can't be switched off.
  const { visualViewport } = window;
  if (window === window.top) {
    visualViewport?.addEventListener('resize', () => visualViewport.scale > 1 && tell('pinched'));
  }

  for (const type of ['copy', 'cut']) {
    // The engine fills the clipboard only after this event.
    window.addEventListener(type, ({ isTrusted }) => isTrusted && setTimeout(() => tell('copied')));
  }
}
