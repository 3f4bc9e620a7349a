import { chromium, type Page } from 'playwright-core';
import type { Bench, Figure } from '../../scripts/bench';
import { findBrowser } from '../../scripts/browser';
import { buildAll } from '../../scripts/build';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { FRAME, logIn } from './login-screen';
import { UnwatchedPage } from './unwatched-page';

interface Stage {
  server: RunningServer;
  /** The built client, with the sample user logged in, or the account that was asked for. */
  page: Page;
  /** Another page of the same browser that holds this HTML and nothing of ours: for yardsticks. */
  open(html: string): Promise<Page>;
  /** The same user at the client in a page as quick as his. That ends the other page's login. */
  unwatched(): Promise<UnwatchedPage>;
}

async function logInUnwatched(page: UnwatchedPage, account: string): Promise<void> {
  const fields = { username: account, password: SAMPLE.password };
  for (const [name, text] of Object.entries(fields)) {
    await page.click(`input[name=${name}]`);
    await page.type(text);
  }
  await page.click('.login-view .kv-button--primary');
  await page.until(`document.querySelector('${FRAME}')`);
  await page.until('globalThis.__zxImStore__');
}

/**
 * A bench in the built client: `export default clientBench(async ({ page, open }) => [...])`. Take
 * the figures with `measure.ts`, each beside a yardstick from a page that `open` gives.
 */
export const clientBench =
  (measure: (stage: Stage) => Promise<Figure[]>, account?: string): Bench =>
  async () => {
    const server = await startServer({ keepRequests: false });
    Object.assign(process.env, { PELLIN_SERVER: server.address, PELLIN_LOGIN_VIEW: 'password' });
    await buildAll();
    const browser = await chromium.launch({ executablePath: findBrowser() });
    // Each page has a context of its own: only so are all of them in front, and drawn.
    const open = async (html: string) => {
      const page = await (await browser.newContext()).newPage();
      await page.route('**/bare', (route) =>
        route.fulfill({ contentType: 'text/html', body: `<!doctype html>${html}` }),
      );
      await page.goto(`${server.address}/bare`);
      return page;
    };
    const unwatched = async () => {
      const page = await UnwatchedPage.open(browser, server.address);
      await logInUnwatched(page, account ?? SAMPLE.account);
      return page;
    };
    try {
      const page = await (await browser.newContext()).newPage();
      await page.goto(server.address);
      await logIn(page, account);
      // The frame stands before the messages do.
      await page.waitForFunction(() => Boolean(globalThis.__zxImStore__));
      return await measure({ server, page, open, unwatched });
    } finally {
      await browser.close();
      await server.close();
    }
  };
