import type { Locator, Page } from 'playwright-core';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import type { Client, LaunchOptions } from './launch';
import { startLoggedIn } from './login-screen';
import { openWriters, type Writer } from './two-people';

/** A conversation in the list, by the name that stands there. */
export const rowOf = (page: Page, name: string): Locator =>
  page.locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) });

/** What the tests of a file share: `beforeAll` takes what it needs of it and answers `close`. */
interface Opened {
  server: RunningServer;
  /** Of the sample user. */
  page: Page;
  close(): Promise<void>;
}

/** The sample user at the client in a browser. */
export async function openInBrowser(): Promise<Opened> {
  const server = await startServer();
  const { browser, writers } = await openWriters(server, [SAMPLE.account]);
  const { page } = writers[0] as Writer;
  return {
    server,
    page,
    async close() {
      await browser.close();
      await server.close();
    },
  };
}

/** The sample user at the client in its own window. */
export async function openClient(options?: LaunchOptions): Promise<Opened & { client: Client }> {
  const server = await startServer();
  const { client, page } = await startLoggedIn(server, options);
  return {
    server,
    client,
    page,
    async close() {
      await client.close();
      await server.close();
    },
  };
}

/** The sample user at the client in its own window, and a colleague in a browser. */
export async function openWithColleague(
  options?: LaunchOptions,
): Promise<Opened & { client: Client; colleague: Writer }> {
  const server = await startServer();
  const { browser, writers } = await openWriters(server, ['lisi']);
  const { client, page } = await startLoggedIn(server, options);
  return {
    server,
    client,
    page,
    colleague: writers[0] as Writer,
    async close() {
      await client.close();
      await browser.close();
      await server.close();
    },
  };
}
