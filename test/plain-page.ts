import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Page } from 'playwright-core';
import type { Client } from './launch';

/** Gives the main window an empty page: it has the host's `zxBridge`, and nothing of ours runs in it. */
export async function openPlainPage(client: Client): Promise<Page> {
  const main = await client.page('index.html');
  const file = join(client.home, 'plain.html');
  writeFileSync(file, '<!doctype html><title>Plain</title>');
  await main.goto(pathToFileURL(file).href);
  await main.waitForFunction('window.zxBridge');
  return main;
}
