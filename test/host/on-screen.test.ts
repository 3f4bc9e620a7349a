/*
 * Runs the desktop layer inside the test process, with real windows on a screen opened for it, and
 * works them by mouse and keyboard through screen.hand. One browser, server and temporary folder
 * serve all the tests, while windows are opened per test and destroyed after it. Many pages are
 * nested: a local file shows an app from the server, and that shows an inner page from another
 * origin, so input can belong to any of three frames. Screen and browser answer in their own time,
 * hence the many repeated checks.
 */
import { spawn, spawnSync } from 'node:child_process';
import { mkdirSync, mkdtempSync, writeFileSync } from 'node:fs';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import { PNG } from 'pngjs';
import { afterAll, afterEach, beforeAll, describe, expect, test, vi } from 'vitest';
import type * as Desktop from '../../desktop/index';
import { findBrowser } from '../../scripts/browser';
import { removeFolder } from '../tools/remove-folder';
import { noScreen, openScreen, type Screen } from '../tools/screen';

type Window = Desktop.BrowserWindow;

const picture = PNG.sync.write(new PNG({ width: 30, height: 20 }));
const drawing = '<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"/>';
/**
 * The fixed sizes are what the click positions rest on. The field takes the first 20 pixels, the
 * picture the next 20, and a frame's content starts after its border, at 42. The field in the app
 * is therefore hit at 42 + 10 = 52 and the one in the inner page at 84 + 10 = 94, while x grows by
 * 2 a level: 10, 12, 14.
 */
const STYLE = `<style>body { margin: 0 } input, img { display: block; height: 20px }
  iframe { display: block; border: 2px solid; width: 90%; height: 60% }</style>`;

/** The layer itself in real windows: what the host's own tests see is the main page alone. */
describe.skipIf(noScreen)(`pages on a screen${noScreen ? ` (${noScreen})` : ''}`, () => {
  const folder = mkdtempSync(join(tmpdir(), 'on-screen-test-'));
  const server = createServer(({ url }, response) => {
    const isPicture = url === '/picture.svg';
    response.setHeader('content-type', isPicture ? 'image/svg+xml' : 'text/html');
    // Uses the number where address() uses the name localhost. Both reach this server, but the
    // browser sees two origins, so the inner page is foreign to the app around it.
    const inner = `http://127.0.0.1:${port()}/inner`;
    const pages: Record<string, string> = {
      '/app': page('app', `<iframe src="${inner}"></iframe>`),
      '/inner': page('inner'),
    };
    // A path without a page of its own is answered with its name as text, which is what the
    // copying test reads back as '/words'.
    response.end(isPicture ? drawing : (pages[url ?? ''] ?? `<p>${url}`));
  });
  // A function, because the server has no address until it listens. The pages are likewise put
  // together at each request.
  const port = () => (server.address() as AddressInfo).port;
  const address = (path: string) => `http://localhost:${port()}${path}`;
  /** A field, a picture, and what stands below. */
  const page = (name: string, below = '') =>
    `${STYLE}<input value="${name}"><img src="${address('/picture.svg')}">${below}`;
  let desktop: typeof Desktop;
  let screen: Screen;

  beforeAll(async () => {
    screen = await openScreen();
    await new Promise<void>((resolve) => server.listen(0, '127.0.0.1', resolve));
    // Has to come before the imports below, which are dynamic for this reason: a module that reads
    // the environment while loading would otherwise see the old values.
    Object.assign(process.env, {
      HOME: folder,
      XDG_CONFIG_HOME: folder,
      DISPLAY: screen.display,
      PELLIN_HEADLESS: '0',
      PELLIN_BROWSER: findBrowser(),
    });
    desktop = await import('../../desktop/index');
    const { browser } = await import('../../desktop/engine/browser');
    const { Curtain } = await import('../../desktop/engine/curtain');
    const { showOnScreen } = await import('../../desktop/on-screen');
    showOnScreen();
    // Curtain, browser switches and openOurs agree on one place and size, 500 by 500 at 50,100, so
    // the first window needn't move after it appears.
    Curtain.opening = { x: 50, y: 100, width: 500, height: 500 };
    browser.switches.push('--window-position=50,100', '--window-size=500,500');
    // Electron quits by default when nobody listens to this event. All windows are destroyed after
    // each test, and the app has to outlive that.
    desktop.app.on('window-all-closed', () => {});
    // Refuses all permissions that are checked, so copying in these tests has to work without one.
    desktop.session.defaultSession.setPermissionCheckHandler(() => false);
  });

  afterEach(() => {
    vi.unstubAllEnvs();
    for (const window of desktop.BrowserWindow.getAllWindows()) window.destroy();
  });

  afterAll(async () => {
    const { browser } = await import('../../desktop/engine/browser');
    // The browser ends before its screen and its home folder are taken away.
    await browser.quit();
    // Connections kept alive would hold up the closing of the server.
    server.closeAllConnections();
    server.close();
    await screen.close();
    await removeFolder(folder);
  });

  // A loaded page is not enough: clicks are reckoned from the window's bounds, so the curtain must
  // be gone and the window in its place first. Windows at x = 50 reach to 550, so one at 650
  // stands clear of them.
  async function openWindow(x: number, url: string): Promise<Window> {
    const window = new desktop.BrowserWindow({ x, y: 100, width: 500, height: 500 });
    await window.loadURL(url);
    await vi.waitFor(() => expect(window.curtain.isDrawn).toBe(false));
    await window.inPlace();
    return window;
  }

  function openOurs(html: string): Promise<Window> {
    // Each call overwrites the same file, so a test should open one such page only. As these pages
    // set no title, the window goes by the file's name, which some tests look for.
    const file = join(folder, 'page.html');
    writeFileSync(file, html);
    return openWindow(50, `file://${file}`);
  }

  // Takes a place within the page and adds the window's corner, as the hand works in screen
  // coordinates: 12, 52 in a window at 50, 100 becomes 62, 152. Button 3 is the right one.
  const click = (window: Window, x: number, y: number, button = 1) => {
    const place = window.getBounds();
    screen.hand('mousemove', `${place.x + x}`, `${place.y + y}`, 'click', `${button}`);
  };

  test('a menu opens where the user clicked and acts there, in an app and in what that shows', async () => {
    const window = await openOurs(page('ours', `<iframe src="${address('/app')}"></iframe>`));
    const { webContents } = window;
    const offered: Electron.ContextMenuParams[] = [];
    const { Menu, clipboard } = desktop;
    webContents.on('context-menu', (_event: object, params: Electron.ContextMenuParams) => {
      offered.push(params);
      // The order matters to the choices made below: Down reaches the first entry, Up wraps round
      // to the last, and the middle one is hit with the mouse.
      const entries = [
        { label: 'All', click: () => webContents.selectAll() },
        { label: 'Copy', click: () => webContents.copy() },
        { label: 'Picture', click: () => webContents.copyImageAt(params.x, params.y) },
      ];
      Menu.buildFromTemplate(entries).popup({ window });
    });
    // A menu is drawn in the page as a div directly under html, where an ordinary page has only
    // its head and body.
    const isOpen = async () => {
      const tab = await webContents.currentTab();
      return tab?.evaluate('document.querySelector("html > div") !== null');
    };
    // Acts only once the menu is there and returns only once it is gone, so that the next step
    // can't meet the old one.
    const choose = async (act: () => void) => {
      await vi.waitFor(async () => expect(await isOpen()).toBe(true));
      act();
      await vi.waitFor(async () => expect(await isOpen()).toBe(false));
    };
    const keys = (...names: string[]) => screen.hand('key', ...names);
    /** Opens the menu until what lies there is as expected: before a frame is painted, it hears no mouse. */
    const menuAt = (x: number, y: number, what: object) =>
      vi.waitFor(async () => {
        // A menu left by a failed try is closed and the list emptied, since the check accepts one
        // offer and no more.
        if (await isOpen()) await choose(() => keys('Escape'));
        offered.length = 0;
        click(window, x, y, 3);
        await vi.waitFor(() => expect(offered).toMatchObject([{ x, y, ...what }]), 2000);
      });
    for (const [name, x, y] of [
      ['ours', 10, 10],
      ['app', 12, 52],
      ['inner', 14, 94],
    ] as const) {
      // The position must be reported in the window's terms: for the inner page as 14, 94 and not
      // as 10, 10 within its frame. copyImageAt relies on the same numbers.
      await menuAt(x, y, { isEditable: true });
      await choose(() => keys('Down', 'Return'));
      // The selection holds this frame's own name, which proves that selecting all reached the
      // frame that was clicked and no other.
      await menuAt(x, y, { selectionText: name });
      await choose(() => click(window, x + 20, y + 52));
      await vi.waitFor(() => expect(clipboard.readText()).toBe(name));
      // The picture lies directly below the field, 20 pixels further down.
      await menuAt(x, y + 20, { mediaType: 'image' });
      await choose(() => keys('Up', 'Return'));
      await vi.waitFor(() =>
        expect(clipboard.readImage().getSize()).toEqual({ width: 30, height: 20 }),
      );
    }
  });

  test('apps take the mouse and the keys however large the page is, which fills its window', async () => {
    // The engine asks the page itself whose a click is in a frame with round corners.
    const style = '<style>html { background: #008080 } iframe { border-radius: 5px }</style>';
    const window = await openOurs(
      page('ours', `${style}<iframe src="${address('/app')}"></iframe>`),
    );
    const other = await openWindow(650, address('/other'));
    const { webContents } = window;
    const widthOf = (one: Window) => one.webContents.executeJavaScript('innerWidth');
    for (const factor of [1.5, 0.8, 1]) {
      webContents.setZoomFactor(factor);
      // The page measures itself in its own pixels: at 1.5 it is 500 / 1.5 = 333 wide, rounded
      // down, and at 0.8 it is 625.
      await vi.waitFor(async () => expect(await widthOf(window)).toBe(Math.floor(500 / factor)));
      for (const [name, x, y] of [
        ['ours', 10, 10],
        ['app', 12, 52],
        ['inner', 14, 94],
      ] as const) {
        // Places grow with the page, so at 1.5 the app's field at 12, 52 is clicked at 18, 78.
        // Neighbouring rounds expect different names, so text left in the clipboard can't pass for
        // a new copy.
        await vi.waitFor(() => {
          click(window, Math.round(x * factor), Math.round(y * factor));
          screen.hand('key', 'ctrl+a', 'ctrl+c');
          expect(desktop.clipboard.readText()).toBe(name);
        });
      }
      // Zoom belongs to a single window: the other one keeps its 500 throughout.
      expect(await widthOf(other)).toBe(500);
      // Here the browser would have buttons of its own for this.
      const { x, y, width } = window.getBounds();
      expect(screen.colourAt(x + width - 20, y + 20)).toBe('008080');
    }
  });

  test('who copies from a stranger’s page is asked nothing, and what the host copies arrives behind other programs', async () => {
    const stranger = await openWindow(650, address('/words'));
    const heard: unknown[] = [];
    const tab = await stranger.webContents.currentTab();
    tab?.frames.on('news', ([kind]) => heard.push(kind));
    // A hundred copies and resizes made by script come before the real ctrl+c. All of it together
    // may lead to one 'copied' and fewer than 20 messages, so a page can't flood the host with
    // news.
    await tab?.evaluate(`for (let time = 0; time < 100; time++) {
      document.dispatchEvent(new ClipboardEvent('copy', { bubbles: true }));
      dispatchEvent(new Event('resize'));
    }`);
    click(stranger, 200, 200);
    screen.hand('key', 'ctrl+a', 'ctrl+c');
    const { clipboard, nativeImage } = desktop;
    await vi.waitFor(() => expect(clipboard.readText()).toBe('/words'));
    expect(heard.filter((kind) => kind === 'copied')).toHaveLength(1);
    expect(heard.length).toBeLessThan(20);

    // Minimised, so that the host writes the picture while its window is not in front. xclip then
    // asks from a process of its own what the clipboard offers, as another program would.
    stranger.minimize();
    await stranger.inPlace();
    clipboard.writeImage(nativeImage.createFromBuffer(picture));
    const env = { ...process.env, DISPLAY: screen.display };
    const kinds = () =>
      spawnSync('xclip', ['-selection', 'clipboard', '-o', '-t', 'TARGETS'], {
        env,
        encoding: 'utf8',
      }).stdout;
    await vi.waitFor(() => expect(kinds()).toContain('image/png'));
  });

  test('letters typed while a file is chosen reach no draft, of the page or of an app, which then has the caret again', async () => {
    // Put first in PATH, these scripts take the place of the desktop's file choosers and fail at
    // once, which leaves the one drawn in the page.
    for (const program of ['zenity', 'kdialog']) {
      writeFileSync(join(folder, program), '#!/bin/sh\nexit 255\n', { mode: 0o755 });
    }
    vi.stubEnv('PATH', [folder, process.env.PATH].join(delimiter));
    mkdirSync(join(folder, 'files/inner'), { recursive: true });
    const window = await openOurs(page('ours', `<iframe src="${address('/app')}"></iframe>`));
    const { webContents } = window;
    const tab = await webContents.currentTab();
    /** Waits until a folder is drawn that wasn't there the last time. */
    const drawn = () =>
      vi.waitFor(async () => {
        // Marks the div it finds, so the next call succeeds only for a new one. The braces keep
        // the constant local, letting the same code run again, and the last expression is the
        // result.
        const mark = `{ const drawn = document.querySelector('html > div:not(.seen)');
          drawn?.classList.add('seen'); drawn !== null }`;
        expect(await tab?.evaluate(mark)).toBe(true);
      });
    const written = async () => {
      screen.hand('key', 'ctrl+a', 'ctrl+c');
      return desktop.clipboard.readText();
    };
    for (const [name, x, y] of [
      ['ours', 10, 10],
      ['app', 12, 52],
    ] as const) {
      await vi.waitFor(async () => {
        click(window, x, y);
        expect(await written()).toBe(name);
      });
      // End drops the selection that written() left and puts the caret behind the name. Without it
      // the letter would replace the text.
      screen.hand('key', 'End', 'a');
      const options = { defaultPath: join(folder, 'files') };
      const chosen = desktop.dialog.showOpenDialog(window, options);
      await drawn();
      // The x is typed into the open chooser and must not reach the field. Down and Return then
      // enter the folder 'inner', which causes the second drawing awaited below.
      screen.hand('key', 'x', 'Down', 'Return');
      await drawn();
      // The tabs move the focus on within the chooser. Wherever it ends up, the z may not slip
      // through to the page behind.
      screen.hand('key', 'y', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'Tab', 'z', 'Escape');
      expect(await chosen).toMatchObject({ canceled: true });
      // Typed without a click, so it lands in the field only if the caret has come back to where
      // it was: 'ours' has to end as 'oursab', without x, y or z.
      screen.hand('key', 'b');
      await vi.waitFor(async () => expect(await written()).toBe(`${name}ab`));
    }
  });

  test('who brings a window back from the taskbar goes on typing there', async () => {
    const window = await openOurs('<input autofocus>');
    await vi.waitFor(() =>
      expect(screen.hand('getactivewindow', 'getwindowname')).toBe('page.html'),
    );
    // Noted while the window is in front, as it will be neither active nor visible later.
    // Activating it by this id does what the taskbar would do.
    const id = screen.hand('getactivewindow');
    const written = () =>
      window.webContents.executeJavaScript(`document.querySelector('input').value`);
    for (const goAway of [() => window.hide(), () => window.minimize()]) {
      goAway();
      await vi.waitFor(() =>
        expect(screen.hand('search', '--onlyvisible', '--class', 'Pellin')).toBe(''),
      );
      screen.hand('windowactivate', '--sync', id);
      await vi.waitFor(() => expect(window.isFocused()).toBe(true));
      const before = await written();
      // No click comes before the key, so being activated must be enough for the field to take it.
      // The comparison is with the earlier text because the second round starts with the letters
      // of the first.
      await vi.waitFor(async () => {
        screen.hand('key', 'a');
        expect(await written()).not.toBe(before);
      });
    }
  });

  test('who left an app for another program gets the window in front when the host wants it', async () => {
    const window = await openOurs(`<iframe src="${address('/app')}"></iframe>`);
    await vi.waitFor(async () => {
      // This page goes without STYLE, so the body's margin of 8 and the frame's border of 2 put
      // the app at 10, 10. The click lands just inside it, on the field.
      click(window, 12, 14);
      const { webContents } = window;
      expect(await webContents.executeJavaScript('document.activeElement.localName')).toBe(
        'iframe',
      );
    });
    expect(window.isFocused()).toBe(true);
    // A profile folder of its own makes this a separate program. With a shared one, the browser
    // would hand the page to the instance already running.
    const own = ['--no-sandbox', '--no-first-run', `--user-data-dir=${join(folder, 'other')}`];
    const other = spawn(findBrowser(), [...own, '--app=data:text/html,<title>Other</title>'], {
      stdio: 'ignore',
    });
    const inFront = () => screen.hand('getactivewindow', 'getwindowname');
    await vi.waitFor(() => expect(inFront()).toContain('Other'));
    // The loss of focus must have been noticed before the window is called to the front, or the
    // call might find it still counted as focused.
    await vi.waitFor(() => expect(window.isFocused()).toBe(false));
    window.focus();
    await vi.waitFor(() => expect(inFront()).toBe('page.html'));
    other.kill();
  });

  // The error is set when xprop can't be started, so the test runs only where it is installed.
  test.skipIf(spawnSync('xprop', ['-version']).error)(
    'a window that the host hides leaves the taskbar, but for the first one, which nobody would find again',
    async () => {
      const first = await openOurs('First');
      // The desktop is still clearing this one away when the next opens, and mustn't be misunderstood.
      (await openWindow(50, address('/closed'))).destroy();
      const second = await openWindow(650, address('/second'));
      const env = { ...process.env, DISPLAY: screen.display };
      const stateOf = (name: string) => {
        const id = screen.hand('search', '--name', name);
        return spawnSync('xprop', ['-id', id, '_NET_WM_STATE'], { env, encoding: 'utf8' }).stdout;
      };
      // xprop prints ATOM once the property is set. Waiting for it makes sure that the desktop
      // knows both windows before one is hidden.
      for (const name of ['/second', 'page.html']) {
        await vi.waitFor(() => expect(stateOf(name)).toContain('ATOM'));
      }
      second.hide();
      await vi.waitFor(() => expect(stateOf('/second')).toMatch(/HIDDEN.*SKIP_TASKBAR/));
      second.show();
      await vi.waitFor(() => expect(stateOf('/second')).not.toMatch(/HIDDEN|SKIP_TASKBAR/));
      first.hide();
      // The wait comes first because a missing SKIP_TASKBAR would prove nothing before the hiding
      // has taken effect.
      await vi.waitFor(() => expect(stateOf('page.html')).toContain('HIDDEN'));
      expect(stateOf('page.html')).not.toContain('SKIP_TASKBAR');
    },
  );

  test('a page that hangs has its user asked, in a window of its own; one that is busy or prints has not', async () => {
    const window = await openOurs('<h1>Report</h1>');
    const { webContents } = window;
    const hung = vi.fn();
    window.on('unresponsive', hung);
    // Swallows failures, as the scripts started with void are awaited by nobody and may be cut off
    // when the window is destroyed.
    const run = (code: string) => webContents.executeJavaScript(code).catch(() => {});
    // The timer lets the script return before printing blocks the page. The dialog then stays for
    // 20 seconds, which must not count as hanging, and neither must the five busy seconds after
    // it.
    void run('setTimeout(() => print())');
    await wait(20_000);
    screen.hand('key', 'Escape');
    await run('{ const end = Date.now() + 5000; while (Date.now() < end); }');
    expect(hung).not.toHaveBeenCalled();

    // Never ends, so the page can't recover by itself and the event has to come within a minute.
    void run('for (;;);');
    await vi.waitFor(() => expect(hung).toHaveBeenCalled(), 60_000);
    const question = { message: 'Start anew?', buttons: ['Yes', 'No'], cancelId: 1 };
    // Asked without a parent window: the hanging page could not draw the question, so it gets a
    // window of its own, found below as the one that isn't the page's.
    const answer = desktop.dialog.showMessageBox(question);
    await vi.waitFor(async () => {
      const own = desktop.BrowserWindow.getAllWindows().find((one) => one !== window);
      const tab = await own?.webContents.currentTab();
      expect(await tab?.evaluate('document.querySelector("html > div") !== null')).toBe(true);
      // Closing the window instead of pressing a button counts as the cancelId, so the answer is
      // 1, which is 'No'.
      own?.close();
    });
    expect(await answer).toMatchObject({ response: 1 });
  });
});
