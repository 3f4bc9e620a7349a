import { type Browser, type BrowserContext, chromium, type Page } from 'playwright-core';
import { findBrowser } from '../../scripts/browser';
import { compile } from '../../scripts/build/bundle';
import { sharedGlobals } from '../../scripts/build/shared-globals';
import type { RunningServer } from '../../server/index';
import type { ImStore } from '../../varnet/im/store';
import { showPasswordView, typePassword, untilLoggedIn } from './login-screen';

declare global {
  interface Window {
    /** What the composer calls. */
    sending: typeof import('../../varnet/im/send');
  }
}

/** Gives tests the client's own way to send, which finds the stores of the page. */
async function sendingScript(): Promise<string> {
  const { outputFiles } = await compile({
    to: 'out/test/sending',
    script: `import * as sending from './varnet/im/send'; window.sending = sending;`,
    options: {
      plugins: [sharedGlobals()],
      define: { 'process.env.NODE_ENV': '"production"' },
      loader: { '.css': 'empty', '.svg': 'dataurl', '.png': 'dataurl', '.gif': 'dataurl' },
    },
  });
  return outputFiles.find(({ path }) => path.endsWith('.js'))?.text ?? '';
}

export interface Writer {
  account: string;
  uid: string;
  page: Page;
  context: BrowserContext;
  /** What the page's code threw and nobody caught. */
  errors: Error[];
}

/** People at the built client, each in a browser window of their own. */
export async function openWriters(server: RunningServer, accounts: readonly string[]) {
  const [browser, content]: [Browser, string] = await Promise.all([
    chromium.launch({ executablePath: findBrowser() }),
    sendingScript(),
  ]);
  const open = async (account: string): Promise<Writer> => {
    const context = await browser.newContext();
    const page = await context.newPage();
    const errors: Error[] = [];
    page.on('pageerror', (error) => errors.push(error));
    await page.goto(server.address);
    await showPasswordView(page);
    await typePassword(page, account);
    await untilLoggedIn(page);
    await page.waitForFunction(() => globalThis.__zxImStore__?.state.session.sessionList.length);
    await page.addScriptTag({ content });
    const uid = await page.evaluate(() =>
      String(globalThis.__zxMainStore__?.state.loginInfo.loginInfo.get('uid')),
    );
    return { account, uid, page, context, errors };
  };
  return { browser, writers: await Promise.all(accounts.map(open)) };
}

/** Runs in the page, with its store of conversations and messages. */
export const inStore = <Argument, Answer>(
  { page }: Writer,
  run: (store: ImStore, argument: Argument) => Answer,
  argument: Argument,
): Promise<Awaited<Answer>> =>
  page.evaluate(
    `(${run.toString()})(globalThis.__zxImStore__, ${JSON.stringify(argument ?? null)})`,
  );
