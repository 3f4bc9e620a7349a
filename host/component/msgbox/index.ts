import { join } from 'node:path';
import {
  app,
  BrowserWindow,
  type IpcMainEvent,
  ipcMain,
  type Point,
  screen,
  type Tray,
} from 'electron';
import type { MsgBoxConversation } from '../../channel';
import { pages, smallPagePreferences } from '../../config';
import { text } from '../util/read';
import { stayAt } from '../window/stay-at';
import { tellLanguage } from '../window/tell-language';
import { BOX_WIDTH, boxHeight, boxPlace, holds } from './placement';

const LEAVE_POLL_MS = 300;

interface Callbacks {
  onClick(key: string): void;
  onClose(): void;
}

/** What the bridge has of the box. */
export type MsgBoxHandle = Pick<MsgBox, 'setConversations'>;

export function initMsgBox(tray: Tray, callbacks: Callbacks): MsgBoxHandle {
  return new MsgBox(tray, callbacks);
}

/**
 * The list of unread conversations that pops up while the pointer rests on the tray icon. Its window is
 * made once and then hides by being transparent, so that it pops up at once.
 */
export class MsgBox {
  readonly #tray: Tray;
  readonly #win = makeWindow();
  #conversations: MsgBoxConversation[] = [];
  #isShown = false;
  /** The pointer was last seen outside the tray icon. */
  #isPointerAway = true;
  /** Where the pointer was when the box popped up. */
  #anchor?: Point;
  #leavePoll?: NodeJS.Timeout;

  constructor(tray: Tray, { onClick, onClose }: Callbacks) {
    this.#tray = tray;
    const page = this.#win.webContents;
    page.on('did-finish-load', () => this.#tellPage());
    tray.on(
      'mouse-move',
      logged(() => this.#pointerOverTray()),
    );
    app.on('before-quit', () => clearInterval(this.#leavePoll));

    const hear = (channel: string, act: (value: unknown) => void) =>
      ipcMain.on(channel, (event: IpcMainEvent, value: unknown) => {
        if (event.sender === page) act(value);
      });
    hear('clickConversation', (key) => {
      this.setConversations(this.#conversations.filter((item) => item.key !== key));
      onClick(text(key));
      this.#hide();
    });
    hear('closeAvatarFlash', () => {
      this.setConversations([]);
      onClose();
    });
  }

  setConversations(conversations: MsgBoxConversation[]): void {
    if (this.#win.isDestroyed()) return;
    this.#conversations = conversations;
    this.#tellPage();
    if (!conversations.length) this.#hide();
    else if (this.#isShown) this.#place();
  }

  #tellPage(): void {
    this.#win.webContents.send('setConversations', this.#conversations);
  }

  #pointerOverTray(): void {
    if (this.#isPointerAway) {
      if (this.#conversations.length) this.#popUp();
      else this.#hide();
    }
    this.#isPointerAway = false;
    clearInterval(this.#leavePoll);
    this.#leavePoll = setInterval(
      logged(() => this.#checkPointer()),
      LEAVE_POLL_MS,
    );
  }

  #popUp(): void {
    // A box that is up stays where it is.
    if (this.#isShown) return;
    this.#isShown = true;
    this.#anchor = screen.getCursorScreenPoint();
    this.#place();
    this.#win.setAlwaysOnTop(true, 'pop-up-menu');
    // The user may be typing elsewhere.
    this.#win.showInactive();
    this.#win.setIgnoreMouseEvents(false);
    this.#win.setOpacity(1);
  }

  /** The pointer may move from the icon into the box and back. */
  #checkPointer(): void {
    const pointer = screen.getCursorScreenPoint();
    if (holds(this.#tray.getBounds(), pointer)) return;
    this.#isPointerAway = true;
    if (holds(this.#win.getBounds(), pointer, 1)) return;
    clearInterval(this.#leavePoll);
    this.#hide();
  }

  #hide(): void {
    this.#isShown = false;
    if (this.#win.getOpacity() === 0) return;
    this.#win.setIgnoreMouseEvents(true);
    this.#win.setOpacity(0);
    this.#win.setAlwaysOnTop(false);
  }

  #place(): void {
    const size = { width: BOX_WIDTH, height: boxHeight(this.#conversations.length) };
    if (!this.#anchor) return;
    const place = boxPlace(this.#anchor, size, screen.getPrimaryDisplay());
    this.#win.setBounds({ ...size, ...place });
  }
}

function makeWindow(): BrowserWindow {
  const win = new BrowserWindow({
    width: BOX_WIDTH,
    height: 270,
    frame: false,
    resizable: false,
    show: false,
    skipTaskbar: true,
    // A tool window, on Windows.
    type: 'toolbar',
    autoHideMenuBar: true,
    webPreferences: smallPagePreferences('msgbox.js'),
  });
  // Windows closes it by itself now and then, where there are two screens.
  const refuse = (event: { preventDefault(): void }) => event.preventDefault();
  win.on('close', refuse);
  app.on('before-quit', () => win.removeListener('close', refuse));
  tellLanguage(win.webContents);
  const file = join(pages, 'msgbox.html');
  stayAt(file, win.webContents);
  win.loadFile(file).catch((error: unknown) => console.error(error));
  return win;
}

/** An error in a mouse handler must not end the host. */
function logged(act: () => void): () => void {
  return () => {
    try {
      act();
    } catch (error) {
      console.error('The message box has failed:', error);
    }
  };
}
