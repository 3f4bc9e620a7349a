/*
 * Launches the client as a process of its own and checks how it ends: killed, quit from its menu,
 * or after a crash of its browser. The evidence is the exit code, the connection to the browser
 * and the lock file, which holds the process id of the running client.
 */
import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { type Client, launch } from './launch';

const MAIN = 'dist/index.html';
const exitOf = async ({ process }: Client) => process.exitCode ?? (await once(process, 'exit'))[0];

test('a client that was killed leaves no browser behind, and nothing that stops the next one', async () => {
  const first = await launch();
  const browser = (await first.page(MAIN)).context().browser();
  const lock = join(first.home, '.config/pellin/instance.lock');
  first.process.kill('SIGKILL');
  await exitOf(first);
  await vi.waitFor(() => expect(browser?.isConnected()).toBe(false));
  // The killed client couldn't remove its lock, so the next one, started in the same home, meets a
  // stale id and has to replace it.
  expect(readFileSync(lock, 'utf8')).toBe(String(first.process.pid));

  const next = await launch({ home: first.home });
  await next.page(MAIN);
  expect(readFileSync(lock, 'utf8')).toBe(String(next.process.pid));
  next.clickMenu('Pellin', '退出').catch(() => {});
  expect(await exitOf(next)).toBe(0);
  expect(existsSync(lock)).toBe(false);
  await next.close();
});

test('a client whose browser crashes ends, and says that it failed', async () => {
  const client = await launch();
  const browser = (await client.page(MAIN)).context().browser();
  const session = await browser?.newBrowserCDPSession();
  session?.send('Browser.crash').catch(() => {});
  expect(await exitOf(client)).toBe(1);
  await client.close();
});
