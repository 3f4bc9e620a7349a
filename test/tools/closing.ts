import type { Locator } from 'playwright-core';

/** Presses what closes its own page, which may be gone before the click has been reported. */
export async function clickToClose(button: Locator): Promise<void> {
  const closed = button.page().waitForEvent('close');
  await button.click().catch((error) => {
    if (!/closed/.test(String(error))) throw error;
  });
  await closed;
}
