import { once } from 'node:events';
import { app, dialog } from 'electron';
import { fill } from '../../../words/fill';
import { words } from '../../language';
import type { HostWindow, Page } from '../../types';
import { parseUrl } from '../util/address';
import { callOffQuit } from './quitting';

/** The engine's code for a load that was called off: by a download, or by the next address. */
const ABORTED = -3;

export function bindFailures(win: HostWindow, onHang = () => askAboutHang(win)): void {
  const page = win.webContents;
  page.on('did-fail-load', (_event, code, description) => {
    if (code !== ABORTED) void showLoadFailure(page, code, description);
  });
  const ask = oneAtATime(() => askToLeave(win));
  page.on('will-prevent-unload', () => void ask());
  // The platform tells it again and again, while the user is still being asked.
  let isAsked = false;
  win.on('unresponsive', async () => {
    if (isAsked) return;
    isAsked = true;
    await onHang();
    isAsked = false;
  });
}

/** Only in a page that shows nothing: a failed frame leaves its page as it is. */
async function showLoadFailure(page: Page, code: number, description: string): Promise<void> {
  const lines = [words().host.dialog.notLoaded, `ErrorCode: ${code}`, `ErrorDesc: ${description}`];
  await page
    .executeJavaScript(`(${writeFailure})(${JSON.stringify(lines)})`)
    .catch((error: unknown) => console.warn('The page took no notice of its failure', error));
}

/** Runs in the page, from its source text. */
function writeFailure([heading = '', ...lines]: string[]): void {
  if (document.body.innerHTML.trim() !== '') return;
  document.documentElement.style.colorScheme = 'light dark';
  const block = document.createElement('div');
  block.style.cssText = 'padding: 40px; font: 14px/1.8 system-ui, sans-serif; color: GrayText';
  const title = document.createElement('h3');
  title.textContent = heading;
  block.append(title);
  for (const line of lines) {
    const row = document.createElement('div');
    row.textContent = line;
    block.append(row);
  }
  document.body.replaceChildren(block);
}

/** A page may want to close its window again while the user is still asked. */
function oneAtATime(act: () => Promise<void>): () => Promise<void> {
  let running: Promise<void> | undefined;
  return () => {
    running ??= act().finally(() => {
      running = undefined;
    });
    return running;
  };
}

async function askToLeave(win: HostWindow): Promise<void> {
  const wasQuitting = callOffQuit();
  if (!wasQuitting && !win.isFocused()) {
    // It closes itself from behind: the question would take the keys from where the user is typing.
    win.flashFrame(true);
    await once(win, 'focus');
  }
  const { button, host } = words();
  const { response } = await dialog.showMessageBox(win, {
    type: 'question',
    title: host.dialog.leaveTitle,
    message: host.dialog.leave,
    buttons: [button.yes, button.no],
    defaultId: 0,
    cancelId: 1,
  });
  if (response !== 0) return;
  if (!win.isDestroyed()) win.destroy();
  if (wasQuitting) app.quit();
}

/** A web page costs its user its own window alone: any link can open one that hangs. */
function askAboutHang(win: HostWindow): Promise<void> {
  const site = parseUrl(win.webContents.getURL())?.host;
  return site ? offerClosing(win, site) : offerRestart();
}

async function offerClosing(win: HostWindow, site: string): Promise<void> {
  const { host, miniApp } = words();
  const message = `${fill(miniApp.hangs, [site])}\n${miniApp.closeIt}`;
  if ((await confirm(host.dialog.hangs, message)) && !win.isDestroyed()) win.destroy();
}

async function offerRestart(): Promise<void> {
  const { hangs, restart } = words().host.dialog;
  if (!(await confirm(hangs, `${hangs}\n${restart}`))) return;
  app.relaunch();
  app.exit(0);
}

async function confirm(title: string, message: string): Promise<boolean> {
  const { button } = words();
  const buttons = [button.yes, button.no];
  const question = { type: 'warning' as const, title, message, buttons, defaultId: 0, cancelId: 1 };
  return (await dialog.showMessageBox(question)).response === 0;
}
