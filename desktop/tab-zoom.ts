import { browser } from './engine/browser';
import type { Tab } from './engine/tab';
import { runIn } from './helper-page';
import { inTurn } from './in-turn';

/** A file of the engine's PDF viewer. Scripts there may say which windows have a zoom of their own. */
const VIEWER = 'chrome-extension://mhjfbmdgcfjbbpaeojofohoefgiehjai/index.css';

/** A file of one of the engine's pages. Scripts there may set the zoom that is common to all other windows. */
const SETTINGS = 'chrome://password-manager/strings.m.js';

const TAKE_OWN = `async (windows) => {
  const takeOwn = async ({ id }) => {
    const { scope } = await chrome.tabs.getZoomSettings(id);
    if (scope === 'per-origin') await chrome.tabs.setZoomSettings(id, { scope: 'per-tab' });
  };
  // A window that closes meanwhile has no need of it.
  await Promise.allSettled((await chrome.tabs.query(windows)).map(takeOwn));
}`;

const GIVE_UP_OWN = `async (windowId) => {
  for (const { id } of await chrome.tabs.query({ windowId })) {
    await chrome.tabs.setZoomSettings(id, { scope: 'per-origin' });
  }
}`;

const HAS_OWN = `async (windowId) => {
  const [tab] = await chrome.tabs.query({ windowId });
  return tab !== undefined && (await chrome.tabs.getZoomSettings(tab.id)).scope === 'per-tab';
}`;

const runInViewer = (script: string, ...values: unknown[]) =>
  runIn(browser.helper(VIEWER), script, ...values);

const setCommon = (factor: number) =>
  runIn(
    browser.helper(SETTINGS),
    '(factor) => chrome.settingsPrivate.setDefaultZoom(factor)',
    factor,
  );

/** What windows have as their own. The next page that loads there begins without. */
const own = new WeakMap<Tab, number>();

const taskInTurn = inTurn();

/**
 * Enlarges the page in a window, with all its frames, as browsers do. The protocol has no word for that, and if a window is
 * zoomed by itself, the browser shows its own buttons for it there. So the common zoom changes, and the window keeps it.
 */
export function zoomTab(tab: Tab, factor: number): Promise<void> {
  return taskInTurn(own, async () => {
    const windowId = await tab.windowId();
    const hasOwn = await runInViewer(HAS_OWN, windowId);
    const before = hasOwn ? (own.get(tab) ?? 1) : 1;
    if (factor === before) return;
    // The others stay as they are meanwhile.
    await runInViewer(TAKE_OWN, {});
    try {
      await setCommon(before);
      await runInViewer(GIVE_UP_OWN, windowId);
      await setCommon(factor);
      // One that has just opened beside it is no part of this.
      await runInViewer(TAKE_OWN, { windowId });
      own.set(tab, factor);
    } finally {
      await setCommon(1);
    }
  });
}
