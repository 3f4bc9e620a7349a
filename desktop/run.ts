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

/** Who tells the client to end twice in so short a time doesn't wait for its windows. Later, its user has stayed. */
const IMPATIENCE_MS = 3000;
let askedAt = Number.NEGATIVE_INFINITY;
for (const signal of ['SIGINT', 'SIGTERM', 'SIGHUP'] as const) {
  process.on(signal, () => {
    const isAgain = performance.now() - askedAt < IMPATIENCE_MS;
    askedAt = performance.now();
    if (isAgain) app.exit(1);
    else app.quit();
  });
}

// As in Electron, a mistake of the host is told and doesn't end it.
process.on('uncaughtException', (error) => console.error('Uncaught in the host:', error));
process.on('unhandledRejection', (error) => console.error('Unhandled in the host:', error));

// Only a test leaves a channel open to the process that it starts, and says so.
if (process.env.PELLIN_DOOR === '1' && process.connected) openDoor();
