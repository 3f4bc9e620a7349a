import type { Page } from 'playwright-core';
import type { Client } from './launch';

/** Empties the main window's page: it has the host's `zxBridge`, and nothing of ours runs in it. */
export async function openPlainPage(client: Client): Promise<Page> {
  const main = await client.page('index.html');
  // Waits for the first load, since a reload during it can be ignored.
  await main.waitForSelector('#app-main > *');
  const plain = { contentType: 'text/html', body: '<!doctype html><title>Plain</title>' };
  await main.route('**/index.html', (route) => route.fulfill(plain));
  await main.reload();
  await main.waitForFunction('document.title === "Plain" && window.zxBridge');
  return main;
}
