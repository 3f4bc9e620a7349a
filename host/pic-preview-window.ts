/*
 * Creates the picture viewer's window and works out a size for it. The two functions don't call
 * each other: the maker takes the width and height it is given, and picWindowSize computes a pair
 * that suits a picture and the main window's display.
 */
import { type BrowserWindowConstructorOptions, screen } from 'electron';
import { createBrowserWindow } from './component/window';
import { tellLanguage } from './component/window/tell-language';
import { picPreviewPage, smallPagePreferences, subWinOptions } from './config';
import type { MainLogic } from './main-logic';
import { system } from './system';
import type { HostWindow } from './types';

/**
 * Serves both as the size for pictures of unknown size and as the lower limit for all others.
 */
const DEFAULT_SIZE = { width: 800, height: 600 };
const TOOL_BAR = 42;
/**
 * The page tidies up before the window hides, so that the next opening never shows the last
 * picture.
 */
const TIDY_MS = 100;

interface Making {
  width: number;
  height: number;
  /** Made in advance: stays hidden. */
  preload: boolean;
  /**
   * May run more than once, when the window is ready and again when it is closed, so it must bear
   * repetition.
   */
  onReady(): void;
}

export function makePicPreviewWindow(
  main: MainLogic,
  { width, height, preload, onReady }: Making,
): HostWindow {
  const options: BrowserWindowConstructorOptions = {
    ...subWinOptions,
    width,
    height,
    minWidth: 640,
    minHeight: 480,
    minimizable: false,
    titleBarStyle: 'hidden',
    trafficLightPosition: { x: 11, y: 10 },
    frame: !system.isWindows,
    backgroundColor: '#F2F5F6',
    webPreferences: smallPagePreferences('pic-preview.js'),
  };
  // Sent on hiding as well as on real closing, so the receiver may hear it twice for one window.
  const tellClosed = () => main.bridge.sendPicPreviewEvent({ action: 'closed' });
  const win = createBrowserWindow({
    ...options,
    main,
    file: picPreviewPage,
    readyToShow: true,
    readyToShowButHide: preload,
    closeToHide: true,
    closeToHideDelay: TIDY_MS,
    closeUnmax: true,
    on: {
      'ready-to-show': onReady,
      hide: tellClosed,
      // Drops the reference to the destroyed window. onReady runs here too, so that whoever waits
      // for the window isn't left waiting if it closes before it is ready.
      closed: () => {
        main.picPreviewWin = undefined;
        onReady();
        tellClosed();
      },
    },
  });
  tellLanguage(win.webContents);
  return win;
}

/** Room for a picture at its natural size, as far as the display of the main window has it. */
export function picWindowSize(
  main: MainLogic,
  width: number,
  height: number,
): { width: number; height: number } {
  const area = main.mainWindow && screen.getDisplayMatching(main.mainWindow.getBounds()).workArea;
  // Without a main window there is no area to measure against.
  if (!width || !height || !area?.width || !area.height) return DEFAULT_SIZE;
  let size = { width, height: height + TOOL_BAR };
  if (size.width > area.width) {
    size = { width: area.width, height: Math.round((size.height * area.width) / size.width) };
  }
  // Starts from the size already narrowed above, so the width can only shrink further. A picture
  // of 3000 by 4000 goes from 3000 by 4042 to 1440 by 1940, then to 638 by 860.
  if (size.height > area.height) {
    size = { width: Math.round((size.width * area.height) / size.height), height: area.height };
  }
  // Comes last, so the lower limit wins over the proportions: 638 by 860 becomes 800 by 860. On a
  // work area smaller than the usual size, it wins over that too.
  return {
    width: Math.max(DEFAULT_SIZE.width, size.width),
    height: Math.max(DEFAULT_SIZE.height, size.height),
  };
}
