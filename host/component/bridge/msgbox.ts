/*
 * Takes the main page's unread conversations, shows them in the box at the tray icon and decides
 * whether icon and window should draw attention. `setMsgBoxConversations` passes the first entry's
 * time to `_judgeFlashing`, which starts or stops the blinking, and then the list to the box.
 * `_initMsgBox` has to run first, since lists that arrive without a box are dropped. The
 * operations share their state in the closure and reach one another through `main.bridge`.
 */
import { type NativeImage, nativeImage } from 'electron';
import { type MsgBoxConversation, msgBoxEvtKey } from '../../channel';
import { trayIconPath } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { initMsgBox, type MsgBoxHandle } from '../msgbox';
import { fields, list, text } from '../util/read';
import { tellPage } from '../window/tell-page';
import { operations, type Sent } from './operations';

const BLINK_MS = 600;

/** Unread messages in the notification area of Windows: the box, the blinking icon, the flashing frame. */
export function msgBoxOperations(main: MainLogic) {
  let box: MsgBoxHandle | undefined;
  /** Lets the box run on any system. */
  let _debug_msgbox = false;
  /** When the user last stopped the blinking. */
  let _msg_box_close_ts = 0;
  /** When the blinking last began; 0 while the icon is still. */
  let _flash_tray_ts = 0;
  let _currIconIsEmpty = false;
  let _flashingTimerId: NodeJS.Timeout | undefined;
  let _flashingTrayIcons: { empty: NativeImage; logo: NativeImage } | undefined;

  const isOn = () => system.isWindows || _debug_msgbox;

  return operations({
    _initMsgBox(tag): void {
      // One box for the whole run; later calls can't change the debug mode either.
      if (box) return;
      _debug_msgbox = tag === 'debug';
      if (!isOn() || !main.tray) return;
      box = initMsgBox(main.tray, {
        onClick: main.bridge._sendMsgBoxCbk,
        onClose: main.bridge._closeMsgBox,
      });
    },

    setMsgBoxConversations(data: Sent<{ conversations: Partial<MsgBoxConversation>[] }>): void {
      if (!isOn() || !box) return;
      const conversations = list(fields(data).conversations).map(readConversation);
      // Takes the first conversation as the newest. An empty list gives undefined, which stops the
      // blinking.
      main.bridge._judgeFlashing(conversations[0]?.ts);
      box.setConversations(conversations);
    },

    _sendMsgBoxCbk(key): void {
      if (isOn()) tellPage(main.mainWindow?.webContents, msgBoxEvtKey, { key: text(key) });
    },
    _closeMsgBox(): void {
      _msg_box_close_ts = Date.now();
      main.bridge.stopFlashingTrayIcon();
    },

    /** Takes the time of the newest unread message. */
    _judgeFlashing(data): void {
      // After a close at 2200, a time of 2000 stops the blinking and 2300 starts it. While it has
      // been running since 1000, a time of 900 changes nothing.
      const ts = Number(data) || 0;
      if (!ts || _msg_box_close_ts > ts) main.bridge.stopFlashingTrayIcon();
      else if (_flash_tray_ts <= ts) main.bridge.startFlashingTrayIcon();
    },

    startFlashingTrayIcon(): void {
      _flash_tray_ts = Date.now();
      main.bridge._startFlashingFrame();
      main.bridge.flashMainWindow(true);
    },
    stopFlashingTrayIcon(): void {
      // Harmless when nothing blinks. Resetting the phase makes the next blinking begin with the
      // empty icon, so the change is seen at once.
      clearTimeout(_flashingTimerId);
      _currIconIsEmpty = false;
      _flash_tray_ts = 0;
      main.bridge._switchWinTrayIcon(false);
      main.bridge.flashMainWindow(false);
    },

    /** One step of the blinking, and the next. */
    _startFlashingFrame(): void {
      _currIconIsEmpty = !_currIconIsEmpty;
      main.bridge._switchWinTrayIcon(_currIconIsEmpty);
      // A new message can start the blinking while it runs. Without this, two chains of timers
      // would swap the icon against each other.
      clearTimeout(_flashingTimerId);
      _flashingTimerId = setTimeout(() => main.bridge._startFlashingFrame(), BLINK_MS);
    },
    _switchWinTrayIcon(isEmpty): void {
      // Both images are made at the first switch and then kept, so a blink doesn't read the file
      // again.
      _flashingTrayIcons ??= {
        empty: nativeImage.createEmpty(),
        logo: nativeImage.createFromPath(trayIconPath ?? ''),
      };
      main.tray?.setImage(_flashingTrayIcons[isEmpty ? 'empty' : 'logo']);
    },

    flashMainWindow(data): void {
      const win = main.mainWindow;
      if (win && !win.isFocused()) win.flashFrame(data === true);
    },
  });
}

/**
 * Gives each field a value of the right type, whatever the page sent. A time that isn't a number
 * becomes 0, which `_judgeFlashing` treats as nothing unread.
 */
function readConversation(data: unknown): MsgBoxConversation {
  const { key, icon, name, msg, count, ts } = fields(data);
  return {
    key: text(key),
    icon: text(icon),
    name: text(name),
    msg: text(msg),
    count: Number(count) || 0,
    ts: Number(ts) || 0,
  };
}
