import { setTimeout as sleep } from 'node:timers/promises';
import { app } from './app';
import { clipboard } from './clipboard';
import { listSourcesBy } from './desktop-capturer';
import { type Answer, answerDialogsBy, type Question } from './dialog';
import { globalShortcut } from './global-shortcut';
import { Menu, type MenuItem } from './menu';
import { nativeImage } from './native-image';
import { screen } from './screen';
import { openThingsBy, type ShellCall } from './shell';
import { system } from './system';
import { Tray } from './tray';
import { BrowserWindow } from './window';

/** A question of the host as tests see it. */
interface Asked {
  kind: Question['kind'];
  options: Question['options'];
  windowId?: number;
}

interface Offered {
  id: string;
  name: string;
  thumbnail?: string;
  appIcon?: string;
}

const asked: Asked[] = [];
const answers: Answer[] = [];
const opened: ShellCall[] = [];
/** Dialogs without an answer stay open. */
const waiting: ((answer: Answer) => void)[] = [];

function find(menu: Menu | null | undefined, path: string[]): MenuItem {
  const [label, ...rest] = path;
  const item = menu?.items.find((entry) => entry.label === label);
  if (!item) throw new Error(`No entry "${label}" in the menu`);
  return rest.length ? find(item.submenu, rest) : item;
}

const labelsOf = (menu?: Menu | null): string[] =>
  menu?.items.flatMap(({ label, submenu }) => [label, ...labelsOf(submenu)]) ?? [];

function windowOf(id: number): BrowserWindow {
  const window = BrowserWindow.fromId(id);
  if (!window) throw new Error(`No window ${id}`);
  return window;
}

function describe(window: BrowserWindow) {
  const { overlay, icon, ...shown } = window.shown;
  return {
    id: window.id,
    url: window.webContents.getURL(),
    title: window.getTitle(),
    bounds: window.getBounds(),
    minimum: window.getMinimumSize(),
    isVisible: window.isVisible(),
    isFocused: window.isFocused(),
    isMinimized: window.isMinimized(),
    isMaximized: window.isMaximized(),
    isFullScreen: window.isFullScreen(),
    isResizable: window.isResizable(),
    isAlwaysOnTop: window.isAlwaysOnTop(),
    opacity: window.getOpacity(),
    hasIcon: icon !== null,
    hasOverlay: overlay !== null && !overlay.isEmpty(),
    ...shown,
  };
}

const tray = () => {
  const [first] = Tray.all;
  if (!first) throw new Error('There is no tray icon');
  return first;
};

/** What a user or the system can do to the application, and what they would see of it. */
const doorActions = {
  windows: () => BrowserWindow.getAllWindows().map(describe),
  closeWindow: (id: number) => windowOf(id).closeByUser(),
  /** Has the host look at a window that the user has sent away or brought back on the screen. */
  chooseWindow: (id: number) => windowOf(id).look(true),
  resizeWindow: (id: number, width: number, height: number) => windowOf(id).setSize(width, height),

  tray: () => ({
    toolTip: tray().toolTip,
    title: tray().getTitle(),
    isEmpty: tray().image.isEmpty(),
    bounds: tray().getBounds(),
  }),
  fireTray: (event: string) => {
    tray().emit(event, {}, tray().getBounds(), screen.getCursorScreenPoint());
  },
  movePointer: (x: number, y: number) => {
    screen.pointer = { x, y };
  },

  clickMenu: (...path: string[]) =>
    find(Menu.getApplicationMenu(), path).click(BrowserWindow.getFocusedWindow() ?? undefined),
  /** Whatever stands in the application's menu, and in the one that is open at the pointer. */
  menuLabels: () => [...labelsOf(Menu.getApplicationMenu()), ...labelsOf(Menu.open?.menu)],

  press: (keys: string) => globalShortcut.press(keys),
  takeShortcut: (keys: string) => {
    globalShortcut.takenElsewhere.add(keys);
  },
  shortcuts: () => globalShortcut.list(),

  activate: () => {
    app.emit('activate', {}, false);
  },
  openUrl: (url: string) => {
    app.emit('open-url', { preventDefault() {} }, url);
  },
  visit: (...argv: string[]) => {
    app.emit('second-instance', {}, argv, process.cwd(), undefined);
  },

  asked: () => asked,
  answer: (answer: Answer) => {
    const last = waiting.pop();
    if (last) last(answer);
    else answers.push(answer);
  },
  opened: () => opened,

  dock: () => ({ badge: app.dock?.getBadge(), bounces: app.dock?.bounces }),
  /** Says which screens and windows there are to share; pictures come as Base64. */
  offerSources: (sources: Offered[]) => {
    const picture = (content = '') => nativeImage.createFromBuffer(Buffer.from(content, 'base64'));
    listSourcesBy(async ({ types }) =>
      sources
        .filter(({ id }) => types.some((type) => id.startsWith(type)))
        .map(({ id, name, thumbnail, appIcon }) => ({
          id,
          name,
          display_id: '',
          thumbnail: picture(thumbnail),
          appIcon: appIcon === undefined ? null : picture(appIcon),
        })),
    );
  },
  /** Lets another program put something on the clipboard; bytes come as Base64. */
  copy: (format: string, content: string) => {
    const bytes = Buffer.from(content, 'base64');
    if (format === 'image/png') clipboard.writeImage(nativeImage.createFromBuffer(bytes));
    else clipboard.writeBuffer(format, bytes);
  },
  clipboard: () => ({ text: clipboard.readText(), image: clipboard.readImage().getSize() }),
  /** Lets what the host does after a while happen, however busy the machine is. */
  pass: (ms: number) => sleep(ms),
  system: () => system.name,
  exit: () => app.exit(0),
};

export type DoorActions = typeof doorActions;

interface Call {
  id: number;
  name: keyof DoorActions;
  args: never[];
}

async function run({ name, args }: Call): Promise<unknown> {
  return (doorActions[name] as (...values: never[]) => unknown)(...args);
}

/** Lets the process that started us act as the user and the system. When it ends, so do we. */
export function openDoor(): void {
  // The test starts the next client itself.
  app.startAgain = async () => 0;
  answerDialogsBy(({ kind, options, window }) => {
    asked.push({ kind, options, windowId: window?.id });
    if (answers.length) return Promise.resolve(answers.shift());
    return new Promise((resolve) => {
      waiting.push(resolve);
    });
  });
  openThingsBy(async (call) => {
    opened.push(call);
    return '';
  });
  process.on('message', async (call: Call) => {
    const answer = await run(call).then(
      (value) => ({ id: call.id, value }),
      (error: unknown) => ({ id: call.id, error: String(error) }),
    );
    process.send?.(answer);
  });
  process.once('disconnect', () => app.exit(0));
}
