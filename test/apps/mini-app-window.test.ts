/*
 * Tests how a mini-app window keeps its app contained and the rest of the client responsive, using
 * a tiny app packed here and handed out by the test server. One window is opened by a link before
 * the tests and shared by them, so their order matters. The crash test puts the reopened window
 * into `shell`, and the test after it works with that one. `home` stays the address of the first
 * window, which the tests before the crash compare with.
 */
import JSZip from 'jszip';
import type { Frame, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';

let server: RunningServer;
let client: Client;
let page: Page;
let shell: Page;
let home: string;
/**
 * Kept for later, because the app's description is needed a second time when the app is reopened
 * after its crash.
 */
let described: object;

/**
 * The links cover a new window, the top window and a page of the app itself. The script collects
 * what the bridge hands back in the global `answers`, whose length the last test reads.
 */
const PAGE = `<!doctype html><h1>Here I am</h1>
<a target="_blank" href="https://out.example/">Out</a>
<a target="_top" href="https://top.example/">Top</a>
<a target="_blank" href="other.html">Own</a>
<script>
  answers = [];
  onShow = () => {};
  WebViewJavascriptBridge = { _handleMessageFromNative: (answer) => answers.push(answer) };
</script>`;

beforeAll(async () => {
  server = await startServer();
  ({ client, page } = await startLoggedIn(server));
  const archive = new JSZip().file('page.html', PAGE).file('app.json', '{"pages":[{"route":"a"}]}');
  const content = await archive.generateAsync({ type: 'nodebuffer' });
  const { files } = server.world;
  const { fid, md5 } = await files.addMade(files.newId(), 'a.zip', 'application/zip', content);
  // One archive serves as both the app's package and its public configuration, so both carry the
  // same file id and checksum.
  const shared = { fid, md5 };
  described = { name: 'Guest', package_fid: fid, md5, public_package_config: shared };
  // Set before the link is opened, since opening the app is what asks for it, and good for one
  // request only.
  server.answerOnce('im/worktable/getAppInfo', { datas: described });
  await client.openUrl('zelvox://umapp?app_id=guest');
  shell = await client.page('.localhost:');
  home = shell.url();
});

afterAll(async () => {
  // If the setup failed halfway, one or both of these were never assigned.
  await client?.close();
  await server?.close();
});

const link = (name: string) => shell.frameLocator('iframe').getByRole('link', { name });

/** The frame with the app's page. After the window has reloaded, it is another one. */
async function appPage(): Promise<Frame> {
  // Once the link is there, the frame has loaded its page and can be picked from the list. The top
  // frame has no parent, so the first frame with one is the app's.
  await link('Out').waitFor();
  const frame = shell.frames().find((one) => one.parentFrame());
  if (!frame) throw new Error('The window shows no app');
  return frame;
}

test('links of an app open outside, and those to itself nowhere', async () => {
  await link('Own').waitFor();
  await untilDrawn(shell, shell.frameLocator('iframe'));
  for (const name of ['Own', 'Out', 'Top']) {
    await link(name).click();
    // Links that are clicked faster than by hand count as one click.
    await client.pass(300);
  }
  const targets = async () => (await client.opened()).map(({ target }) => target);
  // Three clicks but two addresses: "Own" opens nothing, and the order is that of the clicks.
  await expect.poll(targets).toEqual(['https://out.example/', 'https://top.example/']);
  expect(shell.url()).toBe(home);
});

test.each(['https://evil.example/', 'about:blank', '/page.html', 'data:text/html,hello'])(
  'an app can’t put %s in the place of its window’s own page',
  async (address) => {
    const app = await appPage();
    // The timer lets `evaluate` return before the navigation starts, so that the call isn't cut
    // off by its own effect.
    await app.evaluate((url) => void setTimeout(() => window.top?.location.assign(url)), address);
    // A navigation that was stopped can't be seen, so this waits as long as it would have taken.
    await client.pass(500);
    // Waiting for the link again proves that the app is still shown, which the address alone would
    // not.
    await appPage();
    expect(shell.url()).toBe(home);
  },
);

test('an app that has crashed can be opened again from where its user still is', async () => {
  const session = await shell.context().newCDPSession(shell);
  const crashed = shell.waitForEvent('crash');
  // Not awaited, because the page that is to crash may never answer; a rejection for the same
  // reason is ignored.
  session.send('Page.crash').catch(() => {});
  await crashed;
  const asked = async () => (await client.asked()).map(({ options }) => options);
  await expect.poll(asked).toMatchObject([{ message: '“Guest”已停止运行！\n是否重新打开？' }]);
  server.answerOnce('im/worktable/getAppInfo', { datas: described });
  // Listening starts before the answer is given, as the old window may close at once.
  const closed = shell.waitForEvent('close');
  await client.answer('确定');
  await closed;
  // Looked up only after the old window has closed, so that the search can't find that one again.
  shell = await client.page('.localhost:');
  await appPage();
});

/** The main window draws, and the host behind it answers. */
async function roundTrip(): Promise<void> {
  // Resolves only when the window gets to draw a frame, so a blocked main window would hold up the
  // whole trip.
  await page.evaluate(() => new Promise((resolve) => requestAnimationFrame(resolve)));
  await client.windows();
}

test('an app that asks 10,000 things at once is answered, and holds up nobody else', async () => {
  const app = await appPage();
  let isAsking = true;
  // Not awaited here: the questions are put while the loop below measures how the main window
  // fares.
  const asked = app.evaluate(() => {
    // `MiniAppBridge` belongs to the window's own page, around the app's.
    const { MiniAppBridge } = window.parent as unknown as {
      MiniAppBridge: { postMessages(request: string): string };
    };
    for (let callbackId = 0; callbackId < 10_000; callbackId += 1) {
      // The keys repeat after a hundred, so 10,000 calls write 100 entries, each a hundred times.
      const data = { key: `${callbackId % 100}`, data: 'x' };
      const request = { handlerName: 'biz.util.setStorage', data, callbackId: `${callbackId}` };
      MiniAppBridge.postMessages(`wvjbscheme://return/_fetchQueue/${JSON.stringify(request)}`);
    }
  });
  void asked.finally(() => {
    isAsking = false;
  });
  let trips = 0;
  for (; isAsking; trips += 1) await roundTrip();
  // The trips run one after another, so more than five of them finished while the app was still
  // asking.
  expect(trips).toBeGreaterThan(5);
  await asked;
  // Answers may arrive after the last question was put, hence the polling. The count shows that
  // none was lost or given twice.
  await expect.poll(() => app.evaluate('answers.length')).toBe(10_000);
});
