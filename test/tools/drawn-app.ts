import type { FrameLocator, JSHandle, Page } from 'playwright-core';
import { expect } from 'vitest';

/**
 * Waits until somebody could see the app in the window. The browser leads the mouse by what it has drawn:
 * for some frames after an app has appeared, a click falls on the empty frame in its place.
 */
export async function untilDrawn(page: Page, app: FrameLocator): Promise<void> {
  const listen = () =>
    app.locator(':root').evaluateHandle(() => {
      const state = { isHere: false };
      addEventListener('mousemove', () => (state.isHere = true), { once: true, capture: true });
      return state;
    });
  let mouse: JSHandle<{ isHere: boolean }> | undefined;
  let moves = 0;
  const reachesApp = async () => {
    mouse ??= await listen();
    const box = await app.owner().boundingBox();
    if (!box) return false;
    moves += 1;
    await page.mouse.move(box.x + box.width / 2 + (moves % 2), box.y + box.height / 2);
    return mouse.evaluate(({ isHere }) => isHere);
  };
  const look = () =>
    reachesApp().catch(() => {
      // Another page has come into the frame.
      mouse = undefined;
      return false;
    });
  await expect.poll(look).toBe(true);
}
