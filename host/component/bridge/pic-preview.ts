import { app, screen } from 'electron';
import { type PicPreviewEvent, picEvtKey } from '../../channel';
import type { MainLogic } from '../../main-logic';
import { makePicPreviewWindow, picWindowSize } from '../../pic-preview-window';
import { system } from '../../system';
import type { HostWindow } from '../../types';
import { type Fields, fields, isFields, text } from '../util/read';
import { keepInSight } from '../window/close-to-hide';
import { tellPage } from '../window/tell-page';
import { operations, type Sent } from './operations';

/** Room for the text found in a picture. */
const TEXT_PANEL = 300;

interface PictureRequest {
  /** What the viewer shows. Missing fields stay as they are. */
  datas?: Fields;
  tag?: 'turnThePage';
  width?: number;
  height?: number;
  /** Make the window, and don't show it. */
  preload?: boolean;
}

/** The picture viewer: one window for the whole run, which shows the main page's current picture. */
export function picPreviewOperations(main: MainLogic) {
  let _picDatasCache: Fields | undefined;
  let opening = 0;
  let creation: Promise<void> | undefined;
  let isWidened = false;

  async function create(width: number, height: number, preload: boolean): Promise<void> {
    try {
      await new Promise<void>((onReady) => {
        const size = picWindowSize(main, width, height);
        main.picPreviewWin = makePicPreviewWindow(main, { ...size, preload, onReady });
      });
    } finally {
      creation = undefined;
    }
  }

  return operations({
    async openPicPreview(data: Sent<PictureRequest>): Promise<void> {
      const { datas, tag, ...rest } = fields(data);
      const [width, height] = [Number(rest.width) || 0, Number(rest.height) || 0];
      await app.whenReady();
      if (isFields(datas)) _picDatasCache = { ..._picDatasCache, ...datas };
      if (!rest.preload && tag !== 'turnThePage') opening += 1;
      while (creation) await creation;
      const win = main.picPreviewWin;
      if (!win) {
        creation = create(width, height, rest.preload === true);
        return creation;
      }
      if (rest.preload) return;
      if (system.isMac) followFullScreen(win, main.mainWindow);
      main.bridge.updatePicPreview();
      if (tag === 'turnThePage') return;
      keepInSight(win);
      if (win.isMinimized()) win.restore();
      else win.show();
      win.focus();
      main.bridge.setPicZoomFactor(1);
      if (!width || !height) return;
      const size = picWindowSize(main, width, height);
      isWidened = false;
      win.setSize(size.width, size.height);
      win.center();
      main.bridge.sendEvt2PicPreview('autoResetPicSize');
    },

    readPicDatas: (): Fields | undefined => _picDatasCache && { ..._picDatasCache, opening },

    updatePicPreview(): void {
      main.bridge.sendEvt2PicPreview('updatePicPreview');
    },
    sendEvt2PicPreview(data): void {
      const page = main.picPreviewWin?.webContents;
      if (page && !page.isDestroyed()) page.send(text(data));
    },
    setPicZoomFactor(data): void {
      main.bridge.setZoomFactor(Number(data), main.picPreviewWin?.webContents);
    },

    sendPicPreviewEvent(data): void {
      const event = readEvent(data);
      const win = main.mainWindow;
      if (!event || !win || win._forceQuit) return;
      // Without a main page no other picture comes: the viewer returns to the one it has.
      if (!tellPage(win.webContents, picEvtKey, event)) main.bridge.updatePicPreview();
    },

    /**
     * Saves the picture for the viewer's link "保存". A link to another server would open it in the
     * page instead.
     */
    savePicture(data, page): void {
      if (text(data)) page?.downloadURL(text(data));
    },

    /** Widens the viewer for the text found in a picture where the screen has room, and takes that back. */
    makeRoomForPicText(data): void {
      const win = main.picPreviewWin;
      if (!win || (data === true) === isWidened || win.isMaximized() || win.isFullScreen()) return;
      const { x, width, height } = win.getBounds();
      const { workArea } = screen.getDisplayMatching(win.getBounds());
      if (data === true && workArea.x + workArea.width - x - width <= TEXT_PANEL) return;
      isWidened = !isWidened;
      win.setSize(width + (isWidened ? TEXT_PANEL : -TEXT_PANEL), height);
    },
  });
}

function readEvent(data: unknown): PicPreviewEvent | undefined {
  const { action, data: direction } = fields(data);
  if (action === 'closed') return { action };
  const isKnown = action === 'turnThePage' && (direction === 'up' || direction === 'down');
  return isKnown ? { action, data: direction } : undefined;
}

/** A window of its own would open on another desktop than a main window in full screen. */
function followFullScreen(win: HostWindow, mainWindow?: HostWindow): void {
  const isFullScreen = mainWindow?.isFullScreen() === true;
  if (isFullScreen) win.setFullScreen(false);
  win.setFullScreenable(!isFullScreen);
  win.setParentWindow(isFullScreen ? mainWindow : null);
}
