import { readFileSync } from 'node:fs';
import { writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import { fill } from '../words/fill';
import { followPower } from './awake';
import { readWish } from './chooser';
import { type Answer, answerDialogsBy, type Question } from './dialog';
import { browser } from './engine/browser';
import { unlessGone } from './engine/connection';
import type { WatchedFrame } from './engine/frames';
import type { Tab } from './engine/tab';
import { folderOf } from './folders';
import { inTurn } from './in-turn';
import { words } from './language';
import { Menu } from './menu';
import { askOwn } from './own-chooser';
import { type OverlayView, showOverlay } from './page/overlay';
import { OVERLAY_STYLE } from './page/overlay-style';
import { type Display, makeDisplay, screen } from './screen';
import { askSystem } from './system-chooser';
import { BrowserWindow, windows } from './window';

const GREETING_MS = 5000;

/** What the system would show and the engine can't: drawn over a page, or by the system's own programs. */
export function showOnScreen(): void {
  answerDialogsBy(ask);
  Menu.showBy(popUp);
  followPower();
  windows.on('appeared', noticeHangs);
  windows.once('appeared', (first: BrowserWindow, tab: Tab) => {
    // Centres the first window once the screen's size is known, but only while it is still hidden,
    // so that it doesn't jump.
    measureScreens(tab).then(() => first.curtain.isDrawn && first.center(), unlessGone);
  });
}

/** The engine tells nobody of a page that hangs, and its close button does nothing then. */
function noticeHangs(window: BrowserWindow, tab: Tab): void {
  tabs.set(window, tab);
  const greet = () => window.isVisible() && !window.isMinimized() && tab.greet();
  const timer = setInterval(greet, GREETING_MS);
  // A page that has crashed owes nobody an answer.
  for (const end of ['gone', 'crashed'] as const) tab.once(end, () => clearInterval(timer));
}

async function overlay(tab: Tab, view: OverlayView): Promise<number> {
  const call = `(${showOverlay})(${JSON.stringify(view)}, ${JSON.stringify(OVERLAY_STYLE)})`;
  const { value } = await tab.runAside(call);
  return typeof value === 'number' ? value : -1;
}

const tabs = new WeakMap<BrowserWindow, Tab>();

/** The window on which questions are shown: the one that they concern, or another one whose page answers. */
function findAsker(window?: BrowserWindow): BrowserWindow | undefined {
  const candidates = [window, BrowserWindow.getFocusedWindow(), ...BrowserWindow.getAllWindows()];
  const isThere = (one?: BrowserWindow | null) =>
    one && !one.isDestroyed() && !tabs.get(one)?.isStuck;
  return candidates.find(isThere) ?? undefined;
}

/** The frame under a menu keeps the focus, so that the menu's entries act there, and passes its keys on. */
async function lendKeys(hasMenu: boolean, frame?: WatchedFrame): Promise<void> {
  if (!frame) return;
  const { session, world: contextId } = frame;
  const expression = `hasMenu = ${hasMenu}`;
  await session.send('Runtime.evaluate', { expression, contextId }).catch(unlessGone);
}

async function popUp(menu: Menu, at: Electron.Point, window?: BrowserWindow): Promise<void> {
  const items = menu.items.filter(({ visible }) => visible);
  const tab = await window?.webContents.currentTab();
  if (!tab) return;
  const choices = items.map(({ type, label, enabled }) => ({
    label: type === 'separator' ? '' : label,
    isEnabled: enabled,
  }));
  const frame = window?.webContents.lastClick?.frame;
  await lendKeys(true, frame);
  const choice = await overlay(tab, { choices, at, preferred: -1 });
  await lendKeys(false, frame);
  menu.closePopup();
  items[choice]?.click(window);
}

/** A page shows one question at a time: with two, the keys would go to the wrong one. */
const askInTurn = inTurn();

async function ask(question: Question): Promise<Answer> {
  const asker = findAsker(question.window);
  try {
    return await (asker ? askOn(asker, question) : askApart(question));
  } catch (error) {
    // Whoever closes the window has turned away.
    unlessGone(error);
    return undefined;
  }
}

/** Asks in a window that is there for this alone, since no other one answers. */
async function askApart(question: Question): Promise<Answer> {
  if (!BrowserWindow.getAllWindows().length) return undefined;
  const own = new BrowserWindow({ width: 480, height: 240, resizable: false });
  try {
    await own.loadFile(browser.emptyPage);
    return await askOn(own, question);
  } finally {
    own.destroy();
  }
}

async function askOn(asker: BrowserWindow, question: Question): Promise<Answer> {
  asker.show();
  const tab = await asker.webContents.currentTab();
  if (!tab) return undefined;
  if (question.kind === 'message') {
    return askInTurn(tab, () => askMessage(tab, question.options));
  }
  const wish = readWish(question);
  const askHere = () => askOwn(tab, wish, (name) => mayReplace(tab, name));
  return (await askSystem(wish)) ?? askInTurn(tab, askHere);
}

async function mayReplace(tab: Tab, name: string): Promise<boolean> {
  const { button, host } = words();
  const message = fill(host.chooser.exists, [name]);
  const buttons = [button.no, host.chooser.replace];
  return (await askMessage(tab, { message, buttons, defaultId: 1 })) === 1;
}

async function askMessage(tab: Tab, options: Electron.MessageBoxOptions): Promise<Answer> {
  const { title, message, detail, buttons = ['OK'], defaultId = 0 } = options;
  const text = [message, detail].filter(Boolean).join('\n');
  const choices = buttons.map((label) => ({ label, isEnabled: true }));
  const choice = await overlay(tab, { title, text, choices, preferred: defaultId });
  return choice === -1 ? undefined : choice;
}

const screenNote = () => join(folderOf('userData'), 'Screens.json');

/**
 * Reads the screens of the last run, since the first window needs its place before the engine can
 * list them.
 */
export function recallScreens(): void {
  try {
    const [first, ...others]: Display[] = JSON.parse(readFileSync(screenNote(), 'utf8'));
    if (first?.workArea) screen.displays = [first, ...others];
  } catch {
    // The first start has no such file, and assumes the usual size.
  }
}

/** Learns where the real screens lie, for now and for the next start. */
async function measureScreens(tab: Tab): Promise<void> {
  const { screenInfos } = await tab.session.send('Emulation.getScreenInfos');
  const seen = screenInfos
    .toSorted((a, b) => Number(b.isPrimary) - Number(a.isPrimary))
    .map((info, index) => ({
      ...makeDisplay(
        index + 1,
        { x: info.left, y: info.top, width: info.width, height: info.height },
        {
          x: info.availLeft,
          y: info.availTop,
          width: info.availWidth,
          height: info.availHeight,
        },
      ),
      scaleFactor: info.devicePixelRatio,
    }));
  const [first, ...others] = seen;
  if (!first) return;
  screen.displays = [first, ...others];
  await writeFile(screenNote(), JSON.stringify(screen.displays));
}
