import type { Page } from 'playwright-core';

/** What may lie above the screen that the tests of a file share. */
const LAYERS = [
  '[role=dialog]',
  '[role=alertdialog]',
  '[role=menu]',
  '.chat-drawer',
  '.side-iframe',
  '.panel-right-bar',
];

const LEAVING_MS = 5_000;

/** Presses Esc if anything lies above the chat. Answers how much did. */
export async function closeNewest(page: Page): Promise<number> {
  const layers = page.locator(LAYERS.map((layer) => `${layer}:visible`).join());
  const open = await layers.count();
  if (open === 0) return 0;
  await page.keyboard.press('Escape');
  // Waits until the layer is gone: another Esc during its animation would hide the window, which is
  // then drawn only once a second.
  const last = layers.nth(open - 1);
  await last.waitFor({ state: 'hidden', timeout: LEAVING_MS }).catch(() => {});
  return open;
}

/** Pages in which somebody is logged in: several tests share each. */
export const sharedPages = new Set<Page>();
