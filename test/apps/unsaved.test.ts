/*
 * Types unsaved text into small web apps inside the client and checks that the question before
 * leaving comes up, and what Escape or Return to it leads to. Answers go as keys to a real screen,
 * not through the page. The tests share one server, one client and one screen and depend on their
 * order: `app` points to the frame in use, and most tests leave the text "A long report" in it for
 * the next one. `dialogs` only grows, so each check compares its length with the one taken before
 * the act.
 */
import type { Dialog, FrameLocator, Page } from 'playwright-core';
import { beforeAll, describe, expect, test } from 'vitest';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';
import { APP_LIBRARY } from '../../server/world/sample/app-library';
import { untilDrawn } from '../tools/drawn-app';
import type { Client } from '../tools/launch';
import { FRAME, logIn, logOut, startLoggedIn } from '../tools/login-screen';
import { noScreen, openScreen, type Screen } from '../tools/screen';
import { addApp, openApp, startProgram, type WebProgram } from '../tools/web-program';

/** Only in a real window does the browser itself ask, and can its user close that. */
describe.skipIf(noScreen)(`unsaved text in an app${noScreen ? ` (${noScreen})` : ''}`, () => {
  let screen: Screen;
  let server: RunningServer;
  let client: Client;
  let page: Page;
  let program: WebProgram;
  let app: FrameLocator;
  const dialogs: string[] = [];

  beforeAll(async () => {
    screen = await openScreen();
    program = await startProgram();
    // The handler never returns, so this page can't even answer whether it may be left.
    program.pages['/hangs'] = `<h1>Hangs</h1><script>onbeforeunload = () => { for (;;); }</script>`;
    // The first click starts a timer that leads the page to a new random query every 50 ms. A page
    // loaded with a query starts the timer by itself, so the leading away and the asking go on
    // without further clicks.
    program.pages['/nags'] = `<h1>Nags</h1><script>
      const nag = () => setInterval(() => location.assign('/nags?' + Math.random()), 50);
      onbeforeunload = (event) => event.preventDefault();
      if (location.search) nag();
      else onclick = nag;
    </script>`;
    // Appended, because the program already brings an editor page, whose textarea and links the
    // tests use.
    program.pages['/editor'] +=
      `<button id="anew" onclick="client.call('biz.navigation.reload', {})">Anew</button>
      <script>${APP_LIBRARY}</script>`;
    // Many say something after a "no".
    program.pages['/asks'] =
      `<button onclick="confirm('Delete it?') || alert('Kept')">Delete</button>`;
    server = await startServer();
    addApp(server, 'asks', `${program.address}/asks`);
    addApp(server, 'editor', `${program.address}/editor`);
    addApp(server, 'nags', `${program.address}/nags`);
    addApp(server, 'pinned', `${program.address}/editor`);
    // What hangs takes the other apps of its site with it.
    addApp(server, 'hangs', `${program.address.replace('wiki', 'hangs')}/hangs`);
    Object.assign(server.world.apps.get('pinned') ?? {}, { pinned: true });
    // `DISPLAY` puts the client's window on the screen opened above, the same one to which
    // `screen.hand` sends the keys.
    const env = { PELLIN_HEADLESS: '0', DISPLAY: screen.display };
    ({ client, page } = await startLoggedIn(server, { env }));
    // Without a listener, Playwright would answer.
    page.on('dialog', (dialog) => dialogs.push(dialog.type()));
    const inspector = await page.context().newCDPSession(page);
    // Playwright makes pages believe that they have the focus. With that switched off, the focus
    // is that of the real window, on which the keys from the screen depend.
    await inspector.send('Emulation.setFocusEmulationEnabled', { enabled: false });
    // Vitest runs a function returned by `beforeAll` as the teardown. The client goes before the
    // servers it talks to, and the screen last.
    return async () => {
      await client.close();
      await server.close();
      await program.close();
      await screen.close();
    };
  });

  // Without any window this is undefined, which passes neither for shown nor for hidden.
  const isShown = async () => (await client.windows())[0]?.isVisible;
  const tab = (name: string) => page.locator('.workbench-tab', { hasText: name });
  const text = () => app.locator('textarea').inputValue();

  /** Lets the browser ask, and answers by a key. */
  async function answer(key: 'Escape' | 'Return', act: () => Promise<unknown>): Promise<void> {
    const before = dialogs.length;
    // It goes on after the answer.
    const acted = act();
    // Exactly one more: a second question for the same act would fail here.
    await expect.poll(() => dialogs.length).toBe(before + 1);
    // The browser overlooks keys that come at once.
    await page.waitForTimeout(1000);
    screen.hand('key', key);
    // Awaited only after the key, since an act that waits for the page can't end while the
    // question holds the page up.
    await acted;
  }

  async function clickIn(id: string): Promise<void> {
    // The box is measured from the main window's corner, so the mouse can use it as it is, 3
    // pixels inside the element. If the element has no box, the click lands at 3, 3.
    const { x = 0, y = 0 } = (await app.locator(id).boundingBox()) ?? {};
    await page.mouse.click(x + 3, y + 3);
  }

  test('whoever stays keeps it, whichever way he was about to leave', async () => {
    app = await openApp(page, 'editor');
    await untilDrawn(page, app);
    // Browsers ask before leaving only on a page that its user has touched, so the click and the
    // letters have to be real input.
    await app.locator('textarea').click();
    await page.keyboard.type('A long report');
    await expect.poll(text).toBe('A long report');
    const ways = [
      () => clickIn('#away'),
      () => clickIn('#top'),
      () => clickIn('#anew'),
      () => tab('editor').getByTitle('关闭').click(),
      () => page.locator('.workbench-tools').getByTitle('刷新').click(),
    ];
    // Every Escape leaves the app as it was, which is why the five ways can follow each other on
    // the same text.
    for (const leave of ways) {
      await answer('Escape', leave);
      expect(await text()).toBe('A long report');
      expect(await isShown()).toBe(true);
    }
  });

  test('the app isn’t ended later either, however long its user thinks', async () => {
    const asked = dialogs.length;
    await clickIn('#anew');
    await expect.poll(() => dialogs.length).toBe(asked + 1);
    // An app that says nothing is ended after five seconds.
    await page.waitForTimeout(6000);
    screen.hand('key', 'Escape');
    // Waits once more beyond the five seconds, for an end that would come only after the answer.
    await page.waitForTimeout(6000);
    expect(await text()).toBe('A long report');
  });

  test('whoever stays after a click on a button goes on writing', async () => {
    await app.locator('textarea').press('End');
    await answer('Escape', () => page.locator('.workbench-tools').getByTitle('刷新').click());
    // Nothing clicks into the textarea before this, so the letter arrives only if the focus has
    // come back from the button to the app. `End` has put the caret behind the last word.
    await page.keyboard.type('!');
    await expect.poll(text).toBe('A long report!');
    // Restores the text that the following tests expect.
    await page.keyboard.press('Backspace');
    await expect.poll(text).toBe('A long report');
  });

  test('who has stayed and saved has the app anew in its tab', async () => {
    const visits = program.visits.length;
    // With an empty field there is nothing to ask about. Nobody would answer here, so a question
    // would keep the new visit from coming.
    await app.locator('textarea').fill('');
    await page.locator('.workbench-tools').getByTitle('刷新').click();
    await expect.poll(() => program.visits.length).toBe(visits + 1);
    await untilDrawn(page, app);
    await app.locator('textarea').click();
    await page.keyboard.type('A long report');
    await expect.poll(text).toBe('A long report');
  });

  test('an app whose sign-on has run out asks before it begins afresh', async () => {
    const nav = (name: string) => page.locator('.nav-item', { hasText: name }).click();
    // `text` reads whatever `app` points to, so the editor's frame is put aside here and put back
    // at the end.
    const tabbed = app;
    await nav('pinned');
    app = page.frameLocator('[data-h5app_ifr_id="pinned"]');
    await untilDrawn(page, app);
    await app.locator('textarea').click();
    await page.keyboard.type('A long report');
    await expect.poll(text).toBe('A long report');
    await nav('聊天');
    // Overwrites what the client has noted on the frame, which makes the sign-on count as run out.
    // Any other value later on shows that the app has begun afresh.
    await app.owner().evaluate((frame) => frame.setAttribute('data-h5app_cts', '1'));
    await answer('Escape', () => nav('pinned'));
    expect(await text()).toBe('A long report');
    await app.locator('textarea').fill('');
    await nav('pinned');
    await expect.poll(() => app.owner().getAttribute('data-h5app_cts')).not.toBe('1');
    await nav('工作台');
    app = tabbed;
  });

  test('the window’s own button hides the client as ever', async () => {
    screen.hand('key', 'alt+F4');
    await expect.poll(isShown).toBe(false);
    await client.fireTray('click');
    await expect.poll(isShown).toBe(true);
    // The text would be gone if hiding the window had unloaded the page.
    expect(await text()).toBe('A long report');
  });

  test('a client that quits asks as well, each time anew', async () => {
    // This question is found in the document itself, as a div directly under `html`: attached
    // while it is asked, detached once it is answered.
    const question = page.locator('html > div');
    // Told twice within three seconds, it doesn't ask.
    for (const pause of [0, 3000]) {
      await page.waitForTimeout(pause);
      client.process.kill('SIGTERM');
      await question.waitFor({ state: 'attached' });
      screen.hand('key', 'Escape');
      await question.waitFor({ state: 'detached' });
      expect(await text()).toBe('A long report');
    }
  });

  test('whoever stays when he logs out stays logged in, with all his apps', async () => {
    // Leaves only the pinned app with something to lose, so that a single question comes.
    await app.locator('textarea').fill('');
    await page.locator('.nav-item', { hasText: 'pinned' }).click();
    app = page.frameLocator('[data-h5app_ifr_id="pinned"]');
    await untilDrawn(page, app);
    await app.locator('textarea').click();
    await page.keyboard.type('A long report');
    await expect.poll(text).toBe('A long report');
    const visits = program.visits.length;
    // Kept without waiting: Escape stops this attempt, and its promise is awaited only after the
    // second one has gone through.
    const leaving = logOut(page);
    // The act is empty because logging out has already begun. Nothing is awaited in between, so
    // `answer` still takes its count before the question can be reported.
    await answer('Escape', async () => {});
    // The app that was asked first had nothing to keep, and has gone.
    await expect.poll(() => program.visits.length).toBe(visits + 1);
    expect(await text()).toBe('A long report');
    expect(await page.locator(FRAME).count()).toBe(1);
    await answer('Return', () => logOut(page));
    await leaving;
    await logIn(page);
  });

  test('whoever leaves is gone, and an app that says nothing soon after', async () => {
    app = await openApp(page, 'editor');
    await untilDrawn(page, app);
    await app.locator('textarea').click();
    await page.keyboard.type('A long report');
    await answer('Return', () => tab('editor').getByTitle('关闭').click());
    await tab('editor').waitFor({ state: 'detached' });
    app = await openApp(page, 'hangs');
    await untilDrawn(page, app);
    await app.locator('h1').click();
    await tab('hangs').getByTitle('关闭').click();
    // Its user doesn't wait for that.
    await page.evaluate(() => Object.assign(document, { hasFocus: () => false }));
    await tab('hangs').waitFor({ state: 'detached' });
    // Removes only the property put on the document itself, after which the browser's own
    // `hasFocus` shows through again.
    await page.evaluate(() => Reflect.deleteProperty(document, 'hasFocus'));
  });

  test('an app that goes on leading itself away and asking is emptied in the end', async () => {
    const stay = (dialog: Dialog) => dialog.dismiss().catch(() => {}); // we have been quicker
    page.on('dialog', stay);
    app = await openApp(page, 'nags');
    await untilDrawn(page, app);
    // The page may ask and go on before it has answered the click.
    app
      .locator('h1')
      .click()
      .catch(() => {});
    // Looks through all frames, since an emptied app keeps its tab but no longer has this address
    // in any of them.
    const isThere = () => page.frames().some((frame) => frame.url().includes('/nags'));
    await expect.poll(isThere).toBe(false);
    // Left in place, this listener would also dismiss the questions that later tests want to stay
    // open.
    page.off('dialog', stay);
    await tab('nags').getByTitle('关闭').click();
    await tab('nags').waitFor({ state: 'detached' });
  });

  test('a window of its own asks as well, also by the text that its handler returns', async () => {
    const address = `${program.address}/own`;
    program.pages['/own'] = `<title>Own</title><textarea autofocus></textarea><script>
      onbeforeunload = () => document.querySelector('textarea').value ? 'Unsaved' : undefined;
    </script>`;
    await page.evaluate((url) => window.zxBridge?.send('openBrowserWindow', { url }), address);
    const own = await client.page(address);
    // The listener on the main page doesn't cover this window, and without one Playwright would
    // dismiss its dialogs.
    own.on('dialog', () => {});
    const isOpen = async () => (await client.windows()).some(({ url }) => url === address);
    await own.locator('textarea').click();
    await own.keyboard.type('A long report');
    const question = own.locator('html > div');
    // The keys go to whichever window is active. Too early, Alt+F4 would hit another window than
    // this one.
    await expect.poll(() => screen.hand('getactivewindow', 'getwindowname')).toBe('Own');
    screen.hand('key', 'alt+F4');
    await question.waitFor({ state: 'attached' });
    screen.hand('key', 'Escape');
    await question.waitFor({ state: 'detached' });
    expect(await isOpen()).toBe(true);
    // An empty field makes the handler return undefined, so the same keys now close the window
    // without a question.
    await own.locator('textarea').fill('');
    screen.hand('key', 'alt+F4');
    await expect.poll(isOpen).toBe(false);
  });

  /** Leaves an app's question open. */
  async function letAsk(): Promise<void> {
    app = await openApp(page, 'asks');
    await untilDrawn(page, app);
    const before = dialogs.length;
    clickIn('button').catch(() => {}); // it ends with the page
    await expect.poll(() => dialogs.length).toBe(before + 1);
  }

  test('who is logged out by another device while an app asks something keeps his client', async () => {
    await letAsk();
    server.kick(SAMPLE.uid, 'elsewhere');
    const notice = page.getByRole('dialog', { name: '下线通知' });
    // The app's question is still unanswered here, and the notice has to come up in spite of it.
    await notice.waitFor();
    screen.hand('key', 'Escape');
    await notice.waitFor({ state: 'detached' });
    await logIn(page);
  });

  // The last one: the browser starts anew for it, and nobody here sees into that one.
  test('the window’s button hides the client also while an app asks something', async () => {
    await letAsk();
    screen.hand('key', 'alt+F4');
    await expect.poll(isShown).toBe(false);
    await client.fireTray('click');
    await expect.poll(isShown).toBe(true);
    // Asks the screen instead of the client. The answer is empty as long as no visible window of
    // that class is found.
    const seen = () => screen.hand('search', '--onlyvisible', '--class', 'Pellin');
    await expect.poll(seen).not.toBe('');
  });
});
