/*
 * Ends clients in several ways and checks what is left of them: the exit code, the browser, the
 * lock file and traces of the login in the user's folder. The tests for a kill and for the login
 * then start a next client on the same home folder, so that it meets whatever the first one left
 * there.
 */
import { once } from 'node:events';
import { existsSync, readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { startServer } from '../../server/index';
import { type Client, launch } from '../tools/launch';
import { startClient, startLoggedIn, untilLoggedIn } from '../tools/login-screen';

const MAIN = 'dist/index.html';
/**
 * The exit event comes only once, so a process that has ended is asked for its exitCode. After a
 * kill by signal that stays null, so a second call for such a client would wait forever.
 */
const exitOf = async ({ process }: Client) => process.exitCode ?? (await once(process, 'exit'))[0];

test('a client that was killed leaves no browser behind, and nothing that stops the next one', async () => {
  const first = await launch();
  const browser = (await first.page(MAIN)).context().browser();
  const lock = join(first.home, '.config/pellin/instance.lock');
  first.process.kill('SIGKILL');
  await exitOf(first);
  await vi.waitFor(() => expect(browser?.isConnected()).toBe(false));
  // SIGKILL gives the client no chance to tidy up, so its pid still stands in the lock. The next
  // client has to start in spite of it and put its own there.
  expect(readFileSync(lock, 'utf8')).toBe(String(first.process.pid));

  const next = await launch({ home: first.home });
  await next.page(MAIN);
  expect(readFileSync(lock, 'utf8')).toBe(String(next.process.pid));
  // The client may be gone before it answers the click, so a rejection here means nothing; the
  // exit code decides.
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

/** The files of the user's folder that hold one of the texts, in either encoding of the browser. */
function filesWith(home: string, texts: string[]): string[] {
  // Each text is looked for twice: "ab" as the bytes 61 62 and as 61 00 62 00.
  const needles = texts.flatMap((text) => [Buffer.from(text), Buffer.from(text, 'utf16le')]);
  return readdirSync(home, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .filter((path) => {
      // A file that vanishes after the listing makes this throw, which inside vi.waitFor just
      // leads to another try.
      const content = readFileSync(path);
      return needles.some((needle) => content.includes(needle));
    });
}

test.each(['quits', 'is killed'])('no login lies on the disk once the client %s', async (end) => {
  const server = await startServer();
  const { client, page } = await startLoggedIn(server);
  const tokens = await page.evaluate(() =>
    ['token', 'refreshToken'].map((name) => String(window._zxSessionStorage?.get(name))),
  );
  // Web apps get the login in their address, in frames and in windows.
  await page.evaluate((url) => {
    document.body.append(Object.assign(document.createElement('iframe'), { src: url }));
    window._zx_funs?.openBrowserWindow({ url });
  }, `${server.address}/workbench/approval?token=${tokens[0]}`);
  await (await client.page('workbench/approval')).waitForLoadState();
  // The browser writes its storage now and then: what we look for has to be there first.
  await vi.waitFor(() => expect(filesWith(client.home, tokens).length).toBeGreaterThan(2));

  if (end === 'quits') await client.leave();
  else client.process.kill('SIGKILL');
  await vi.waitFor(() => expect(filesWith(client.home, tokens)).toEqual([]));

  const next = await startClient(server, { home: client.home });
  await untilLoggedIn(next.page);
  await next.client.close();
  await server.close();
});
