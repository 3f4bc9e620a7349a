/*
 * Tests the page around a mini-app by itself in a browser, with no host program behind it.
 * Requests to one made-up origin are answered with built files or tiny bodies, and an injected
 * script keeps the listeners that the page registers, so a test can call them as the host would.
 * The browser is shared, but each test gets a fresh page that has already been configured with an
 * app of two tabs, a and b. The page's files come from out/pages, so a change to their source
 * shows here only after a build.
 */
import { join } from 'node:path';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest';
import { type ShellOrders, shellNews, shellOrders } from '../../host/component/miniapps/channels';
import { findBrowser } from '../../scripts/browser';
import { root } from '../../scripts/build/bundle';

const ORIGIN = 'http://mini-app.localhost';

/**
 * The width of 20 is what the test of pictures looks for, so change both together.
 */
const PICTURE = '<svg xmlns="http://www.w3.org/2000/svg" width="20" height="20"></svg>';

/** The bridge between page and host, with nobody behind it: it only keeps the listeners. */
const BRIDGE = `if (window === top) {
  window.listeners = {};
  window.MiniAppBridge = {};
  for (const name of ${JSON.stringify(shellNews)}) MiniAppBridge[name] = () => {};
  for (const name of ${JSON.stringify(shellOrders)}) {
    MiniAppBridge[name] = (listener) => { listeners[name] = listener; };
  }
}`;

let browser: Browser;
let page: Page;

/**
 * A function and not a fixed locator, because `page` is another one in each test.
 */
const field = () => page.frameLocator('iframe').getByRole('textbox');
/** The route that the frame's page reads. */
const shown = () => field().evaluate(() => location.hash);

beforeAll(async () => {
  browser = await chromium.launch({ executablePath: findBrowser() });
});
afterAll(() => browser.close());

beforeEach(async () => {
  page = await browser.newPage({ viewport: { width: 400, height: 700 } });
  await page.route(`${ORIGIN}/**`, (route) => {
    const { pathname } = new URL(route.request().url());
    if (pathname.endsWith('.svg')) {
      return route.fulfill({ contentType: 'image/svg+xml', body: PICTURE });
    }
    if (pathname === '/app/page.html') {
      return route.fulfill({ contentType: 'text/html', body: '<input>' });
    }
    // Whatever is neither a picture nor the app's page is a file of the window's page, taken from
    // the build.
    return route.fulfill({ path: join(root, 'out/pages', pathname) });
  });
  // Has to come before `goto`, so that the bridge is there when the page's own scripts run. Init
  // scripts run in frames too, which is why the script checks for the top window.
  await page.addInitScript(BRIDGE);
  await page.goto(`${ORIGIN}/mini-app.html`);
  const tabs = ['a', 'b'].map((name) => ({ text: name, pagePath: name, iconPath: `${name}.svg` }));
  const config = { app_id: '7', version_type: 'release', pages: [{ route: 'a' }] };
  // The second value is the address under which the app's files lie: page.html and the icons are
  // asked for below /app/.
  await order('setConfig', { ...config, tabBar: { list: tabs } }, `${ORIGIN}/app/`);
  await field().waitFor();
  // Vitest runs a returned function after the test, so no page outlives its own.
  return () => page.close();
});

/**
 * Calls a kept listener as the host's news would: an empty object in place of the event, then the
 * values. `order('pushRouteStack', 'a')` becomes `listeners.pushRouteStack({}, 'a')`.
 */
function order<Name extends keyof ShellOrders>(name: Name, ...values: ShellOrders[Name]) {
  return page.evaluate(
    ([listener, given]) => Reflect.get(Object(window), 'listeners')[listener]({}, ...given),
    [name, values] as const,
  );
}

test('a page that is shown again starts anew, and each step back shows the page before', async () => {
  // The text marks the first showing of page a. If the same route were merely kept, the field
  // would still say "old".
  await field().fill('old');
  await order('pushRouteStack', 'a');
  await expect.poll(() => field().inputValue()).toBe('');

  await order('pushRouteStack', 'b?x=1');
  await order('pushRouteStack', 'b?x=2');
  // The stack is now a, a, b?x=1, b?x=2. The two b pages differ only in their query, so a step
  // back between them must restore that as well.
  await expect.poll(shown).toBe('#/b?x=2');
  await page.getByTitle('返回').click();
  await expect.poll(shown).toBe('#/b?x=1');
  await page.getByTitle('返回').click();
  await expect.poll(shown).toBe('#/a');
});

test('who is asked while typing goes on typing afterwards', async () => {
  await field().pressSequentially('Hel');
  await order('showAlert', { content: 'Sure?' });
  // This key must not reach the field behind the dialog, or the text would not end up as "Hel" and
  // "lo" alone.
  await page.keyboard.press('a');
  await page.keyboard.press('Enter');
  await page.keyboard.type('lo');
  expect(await field().inputValue()).toBe('Hello');
});

test('the key that answers a question presses nothing behind it', async () => {
  const tab = page.getByRole('button', { name: 'b', exact: true });
  await tab.focus();
  await order('showAlert', { content: 'Sure?' });
  await page.keyboard.press('Enter');
  expect(await tab.evaluate((element) => element.matches(':focus'))).toBe(true);
  // The tab has its focus back but has not become the current one, so Enter answered the question
  // and did not press the button too.
  expect(await tab.getAttribute('aria-current')).toBeNull();
});

test("the window shows the app's own pictures, and no page but the app's", async () => {
  const icon = page.locator('.tab-bar img').first();
  // A picture that was refused or broken would have a natural width of 0.
  await expect.poll(() => icon.evaluate((image) => Reflect.get(image, 'naturalWidth'))).toBe(20);

  await page.route('http://elsewhere.localhost/', (route) => route.fulfill({ body: 'Elsewhere' }));
  // Waiting starts before the navigation, as the message could otherwise come before anybody
  // listens. It names the rule of the content security policy that stopped the frame.
  const refused = page.waitForEvent('console', (message) => message.text().includes('frame-src'));
  await field().evaluate(() => location.assign('http://elsewhere.localhost/'));
  await refused;
  // The refused navigation must leave the window usable: its tabs still lead to the app's pages.
  await page.getByRole('button', { name: 'b', exact: true }).click();
  await expect.poll(shown).toBe('#/b');
});
