import { app } from './app';
import { openDoor } from './door';
import { browser } from './engine/browser';
import { Curtain } from './engine/curtain';
import { isHeadless } from './engine/flags';
import { recallScreens, showOnScreen } from './on-screen';
import { BrowserWindow } from './window';

// Built into the host's program before its own code. A real run makes the application ready by itself,
// and its browser starts while the host does.
if (!isHeadless) recallScreens();
else if (process.env.PELLIN_HEADLESS !== '1') {
  console.warn('There is no display here: the client runs, and nobody sees its windows.');
}
app.whenReady().then(() => setImmediate(startBrowser));

/** The browser comes with one window, which is the host's first one: it opens where that is to be. */
function startBrowser(): void {
  const [first] = BrowserWindow.getAllWindows();
  if (first) {
    Curtain.opening = first.getBounds();
    const { x, y, width, height } = Curtain.opening;
    browser.switches.push(`--window-position=${x},${y}`, `--window-size=${width},${height}`);
  }
  if (!isHeadless) showOnScreen();
  browser.start().catch((error: unknown) => {
    const reason = error instanceof Error ? error.message : error;
    console.error(`The browser does not start: ${reason}`);
    app.exit(1);
  });
}

let wasAsked = false;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    if (wasAsked) app.exit(1);
    wasAsked = true;
    app.quit();
  });
}

// As in Electron, a mistake of the host is told and doesn't end it.
process.on('uncaughtException', (error) => console.error('Uncaught in the host:', error));
process.on('unhandledRejection', (error) => console.error('Unhandled in the host:', error));

// Only a test leaves a channel open to the process that it starts, and says so.
if (process.env.PELLIN_DOOR === '1' && process.connected) openDoor();
