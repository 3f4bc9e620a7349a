/*
 * Takes a screenshot with an outside program and reports the outcome both to the caller and to the
 * main page. A run hides the main window if the setting says so, waits for the tool, shows the
 * window again and then reports. A flag shared by all calls on one operations object keeps a
 * second run from starting.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { ScreenShotResult } from '../../channel';
import { snipPath } from '../../config';
import type { MainLogic } from '../../main-logic';
import { system } from '../../system';
import { fields, text } from '../util/read';
import { runProgram } from '../util/run-program';
import { tellPage } from '../window/tell-page';
import { takeOnLinux } from './linux-screenshot';
import { operations, type Sent } from './operations';

/** The tool has put the picture on the clipboard. */
const TAKEN = 1;
const NOT_STARTED = -1;
/** The hidden window still fades for a moment. */
const FADED_MS = 200;

export function screenshotOperations(main: MainLogic) {
  let isRunning = false;

  return operations({
    setSnipHideWin: (data: Sent<boolean>): boolean =>
      main.localSetting.setSnipHideWin(data === true),
    getSnipHideWin: (): boolean => main.localSetting.getSnipHideWin(),

    async openScreenShot(
      data: Sent<{ type?: string }>,
    ): Promise<ScreenShotResult['code'] | undefined> {
      if (isRunning) return undefined;
      // Read once, so that hiding, showing again and the report agree even if the setting changes
      // during the run.
      const jietuHideWin = main.localSetting.getSnipHideWin();
      const type = text(fields(data).type) || undefined;
      const report = (code: ScreenShotResult['code']) => {
        // Read at the time of the report, so after a run it reflects what showAgain has done.
        const isActive = main.mainWindow?.isVisible() === true;
        const result: ScreenShotResult = { type, code, jietuHideWin, isActive };
        tellPage(main.mainWindow?.webContents, 'screenShotDone', result);
        return code;
      };
      // Leaves before isRunning is set, so a refusal doesn't block the next call.
      if (main.bridge.getMediaAccessStatus('screen') !== 'granted') return report('no permission');

      isRunning = true;
      try {
        if (jietuHideWin && main.mainWindow) {
          await main.mainWindow.plCustomizedHide();
          await wait(FADED_MS);
        }
        const taken = system.isLinux ? takeOnLinux() : runProgram(snipPath);
        // A rejection becomes -1 here, so the hidden window is still brought back and the page
        // still gets its report.
        const code = await taken.catch(() => NOT_STARTED);
        showAgain(main, jietuHideWin, code);
        return report(code);
      } finally {
        isRunning = false;
      }
    },
  });
}

/**
 * A window that was hidden comes back whatever the code. One that stayed visible is shown only for
 * code 1, so code 0 leaves it as it is.
 */
function showAgain({ mainWindow }: MainLogic, wasHidden: boolean, code: number): void {
  if (!mainWindow) return;
  if (wasHidden || (code === TAKEN && mainWindow.isVisible())) {
    mainWindow.plCustomizedShow(!mainWindow.isFocused());
  }
}
