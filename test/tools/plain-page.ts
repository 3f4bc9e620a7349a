import type { Page } from 'playwright-core';
import type { Client } from './launch';

/** Empties the main window's page: it has the host's `zxBridge`, and nothing of ours runs in it. */
export async function openPlainPage(client: Client): Promise<Page> {
  const main = await client.page('index.html');
  // A reload in the middle of the first load can be lost.
  await main.waitForSelector('#app-main > *');
  const plain = { contentType: 'text/html', body: '<!doctype html><title>Plain</title>' };
  await main.route('**/index.html', (route) => route.fulfill(plain));
  await main.reload();
  await main.waitForFunction('document.title === "Plain" && window.zxBridge');
  return main;
}
