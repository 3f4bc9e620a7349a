/*
 * Keeps menus as plain objects and runs what their entries do; drawing and quitting are left to
 * functions handed in by `showBy` and `onQuitRole`, and until then both do nothing. Templates
 * become `MenuItem`s, with submenus built the same way. A click runs the entry's own function or
 * else its role. One menu at most is open at the pointer, held in `Menu.open` from `popup` to
 * `closePopup`.
 */
import { Emitter } from './emitter';
import type { BrowserWindow } from './window';

type Options = Omit<Electron.MenuItemConstructorOptions, 'click' | 'submenu'> & {
  click?: (item: MenuItem, window: BrowserWindow | undefined, event: object) => void;
  submenu?: Options[] | Menu;
};

/** One entry of a menu; it keeps every field of its template, also those that the layer doesn't know. */
export class MenuItem {
  readonly type: NonNullable<Options['type']>;
  readonly role?: Options['role'];
  readonly accelerator: string | null;
  readonly submenu?: Menu;
  readonly id: string;
  label: string;
  enabled: boolean;
  visible: boolean;
  checked: boolean;
  /**
   * Kept for its `click`, which is looked up at each click and can't be a field here, where the
   * method has that name.
   */
  readonly #options: Options;

  constructor(options: Options) {
    const { submenu } = options;
    this.#options = options;
    // An entry with a submenu needs no type of its own; any other without one is "normal".
    this.type = options.type ?? (submenu ? 'submenu' : 'normal');
    this.role = options.role;
    this.accelerator = options.accelerator ?? null;
    this.id = options.id ?? '';
    this.label = options.label ?? '';
    this.enabled = options.enabled ?? true;
    this.visible = options.visible ?? true;
    this.checked = options.checked ?? false;
    // A ready menu is taken as it is and not copied, so later changes to it show here too.
    if (submenu) this.submenu = Array.isArray(submenu) ? Menu.buildFromTemplate(submenu) : submenu;
    // Comes last, over the defaults above. Undefined values are left out, so `enabled: undefined`
    // stays true.
    Object.assign(this, unknownFields(options));
  }

  click(window?: BrowserWindow): void {
    if (!this.enabled) return;
    this.#options.click?.(this, window, {});
    // A function in the template replaces the role's action; the two never both run.
    if (!this.#options.click && this.role) runRole(this.role, window);
  }
}

/**
 * Fields that the copy must not touch. A copied `click` would hide the method, and a copied
 * `submenu` would put the raw template in place of the built menu.
 */
const KNOWN = new Set(['click', 'submenu', 'type', 'role', 'accelerator', 'id', 'label']);

const unknownFields = (options: Options) =>
  Object.fromEntries(
    Object.entries(options).filter(([name, value]) => !KNOWN.has(name) && value !== undefined),
  );

type Role = NonNullable<Options['role']>;

/** What the entries with a role do by themselves; the others are the system's own and do nothing here. */
const ROLES: Partial<Record<Role, (window: BrowserWindow) => void>> = {
  undo: ({ webContents }) => webContents.undo(),
  redo: ({ webContents }) => webContents.redo(),
  cut: ({ webContents }) => webContents.cut(),
  copy: ({ webContents }) => webContents.copy(),
  paste: ({ webContents }) => webContents.paste(),
  pasteAndMatchStyle: ({ webContents }) => webContents.pasteAndMatchStyle(),
  delete: ({ webContents }) => webContents.delete(),
  selectAll: ({ webContents }) => webContents.selectAll(),
  reload: ({ webContents }) => webContents.reload(),
  forceReload: ({ webContents }) => webContents.reloadIgnoringCache(),
  toggleDevTools: ({ webContents }) => webContents.toggleDevTools(),
  togglefullscreen: (window) => window.setFullScreen(!window.isFullScreen()),
  minimize: (window) => window.minimize(),
  zoom: (window) => (window.isMaximized() ? window.unmaximize() : window.maximize()),
  close: (window) => window.close(),
};

let quit = () => {};

/** The application tells here what the entry with the role "quit" does. */
export function onQuitRole(action: () => void): void {
  quit = action;
}

function runRole(role: Role, window?: BrowserWindow): void {
  // Quitting works without a window. Every other role needs one, and a role that isn't in the
  // table is passed over.
  if (role === 'quit') quit();
  else if (window) ROLES[role]?.(window);
}

interface PopupOptions {
  window?: BrowserWindow;
  x?: number;
  y?: number;
  callback?: () => void;
}

type Show = (menu: Menu, at: Electron.Point, window?: BrowserWindow) => unknown;

let show: Show = () => {};

export class Menu extends Emitter {
  static #application: Menu | null = null;
  /** The menu that is open at the pointer. */
  static open?: { menu: Menu; options: PopupOptions };

  items: MenuItem[] = [];

  static buildFromTemplate(template: (Options | MenuItem)[]): Menu {
    const menu = new Menu();
    for (const entry of template) {
      // Finished items are shared with whoever made them, not cloned.
      menu.append(entry instanceof MenuItem ? entry : new MenuItem(entry));
    }
    return menu;
  }

  /** Says who draws the menus that open at the pointer. */
  static showBy(shower: Show): void {
    show = shower;
  }

  static setApplicationMenu(menu: Menu | null): void {
    Menu.#application = menu;
  }

  static getApplicationMenu(): Menu | null {
    return Menu.#application;
  }

  append(item: MenuItem): void {
    this.items.push(item);
  }

  popup(options: PopupOptions = {}): void {
    // Closes the earlier menu first, so that its callback runs before `Menu.open` names the new
    // one. This also holds when the same menu opens again.
    Menu.open?.menu.closePopup();
    Menu.open = { menu: this, options };
    this.emit('menu-will-show', {});
    const { window, x, y } = options;
    // Each coordinate falls back by itself: with only `x: 5`, the y of the last click is used. A
    // given 0 counts as a place.
    const pointer = window?.webContents.lastClick ?? { x: 0, y: 0 };
    show(this, { x: x ?? pointer.x, y: y ?? pointer.y }, window);
  }

  closePopup(): void {
    // A menu that isn't open has nothing to close, so a second call doesn't run the callback
    // again.
    if (Menu.open?.menu !== this) return;
    const { callback } = Menu.open.options;
    // Cleared before the event and the callback, so that either may open another menu without
    // closing this one twice.
    Menu.open = undefined;
    this.emit('menu-will-close', {});
    callback?.();
  }
}
