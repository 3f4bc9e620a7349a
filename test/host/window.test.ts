/*
 * Runs one client with a real window on a screen of its own, and checks what shows only there:
 * focus, minimizing, keys, zoom, printing, titles and dialogs. Input goes through `screen.hand`,
 * as if from a user's keyboard and mouse, and the results are read from the client's window state,
 * from colours on the screen and from the page. The tests share the window and run in order:
 * `page` is set by the third test and used by those after it, and the size, zoom and files that
 * one test leaves are where the next begins.
 */
import { chmodSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { setTimeout as wait } from 'node:timers/promises';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, describe, expect, test, vi } from 'vitest';
import { type Client, launch } from '../tools/launch';
import { noScreen, openScreen, type Screen } from '../tools/screen';

/** What only a real window shows: all other tests run without a screen. */
describe.skipIf(noScreen)(`a window on a screen${noScreen ? ` (${noScreen})` : ''}`, () => {
  const programs = mkdtempSync(join(tmpdir(), 'pellin-programs-'));
  const saved = join(programs, 'saved.pdf');
  let screen: Screen;
  let client: Client;
  let page: Page;
  /** The title of the window and a spot of its page, just after it first showed. */
  let first: { title: string; colour: string };

  beforeAll(async () => {
    screen = await openScreen();
    // Stands for the system's dialog, in which a user chooses an existing file.
    writeFileSync(saved, 'older');
    // Like the real program, the script prints the chosen path and ends without an error, so
    // whoever asks it for a file gets `saved`.
    writeFileSync(join(programs, 'zenity'), `#!/bin/sh\necho '${saved}'\n`);
    chmodSync(join(programs, 'zenity'), 0o755);
    // The folder stands first, so that its programs are found before those of the system.
    const PATH = [programs, process.env.PATH].join(delimiter);
    const env = { PELLIN_HEADLESS: '0', DISPLAY: screen.display, PATH };
    // However long the page takes on this machine, the window waits for it.
    client = await launch({ env: { ...env, PELLIN_CURTAIN_MS: '60000' } });
    const title = await vi.waitFor(() => {
      const found = screen.hand('search', '--onlyvisible', '--class', 'Pellin', 'getwindowname');
      expect(found).not.toBe('');
      return found;
    });
    // The colour is taken this early because the second test asks whether the page was already
    // drawn when its window appeared.
    await wait(150);
    first = { title, colour: await colourInside() };
  });
  afterAll(async () => {
    // The client goes first, as its window needs the screen to the end.
    await client.close();
    await screen.close();
  });

  // Asks anew at each call, since bounds and state change between the steps of a test. The main
  // window is taken to be the first in the list.
  const main = async () => {
    const [window] = await client.windows();
    if (!window) throw new Error('The main window has gone');
    return window;
  };

  /** In the corner at the bottom left, where the login page has a picture. */
  async function colourInside(): Promise<string> {
    // Bounds count from the corner of the screen: for a window at 100, 50 with a height of 600,
    // the spot is 120, 645.
    const { x, y, height } = (await main()).bounds;
    return screen.colourAt(x + 20, y + height - 5);
  }

  // Must run before Playwright looks into the page, which then believes that its window always has
  // the focus.
  test('it comes back where it was, however soon after it went', async () => {
    const { bounds } = await main();
    for (const pause of [50, 150, 400]) {
      // Asked for while the window is still active; once minimized, it would no longer be the one
      // found.
      const id = screen.hand('getactivewindow');
      screen.hand('windowminimize', id);
      await wait(pause);
      screen.hand('windowactivate', id);
      // A fixed wait, because a poll could succeed before the window has come to rest.
      await wait(600);
      expect(await main()).toMatchObject({ bounds, isMinimized: false });
    }
  });

  test('it shows when its page is drawn', async () => {
    // A window that had appeared before its page was drawn would have had another colour then than
    // it has now.
    expect(first).toEqual({ title: 'Pellin', colour: await colourInside() });
  });

  test('the browser’s own keys and buttons do nothing', async () => {
    page = await client.page('dist/index.html');
    // The mark lives in the page's own `window`, so a reload or a step back in the history would
    // lose it.
    await page.evaluate(() => Object.assign(window, { isSame: true }));
    for (const key of ['F5', 'ctrl+shift+r', 'alt+Left', 'F7', 'ctrl+p', 'F11']) {
      screen.hand('key', key);
    }
    const { x, y } = (await main()).bounds;
    // Button 8 is the one that goes back on mice with side buttons.
    screen.hand('mousemove', `${x + 50}`, `${y + 50}`, 'click', '8');
    // That nothing happens can't be polled for, so this leaves time for something to happen.
    await wait(500);
    expect(await main()).toMatchObject({ isVisible: true, isFocused: true, isFullScreen: false });
    expect(await page.evaluate(() => Reflect.get(window, 'isSame'))).toBe(true);
  });

  test('the keyboard opens the page’s own context menus', async () => {
    await page.evaluate(() => {
      const seen: string[] = [];
      window.addEventListener('contextmenu', (event) => {
        event.preventDefault();
        seen.push((event.target as HTMLElement).tagName);
      });
      Object.assign(window, { seen });
      document.querySelector('input')?.focus();
    });
    screen.hand('key', 'shift+F10', 'Menu');
    // Two entries, one for each key, and both from the focused input: the menu opens where the
    // keyboard is, not where the mouse is.
    await expect
      .poll(() => page.evaluate(() => Reflect.get(window, 'seen')))
      .toEqual(['INPUT', 'INPUT']);
  });

  test('zoom enlarges what the window shows, and leaves no part of it empty', async () => {
    // A coloured sheet over the whole page shows at the window's corner whether the enlarged page
    // still reaches that far. It stays for the tests after this one.
    await page.evaluate(() => {
      const sheet = document.body.appendChild(document.createElement('div'));
      sheet.style.cssText = 'position: fixed; inset: 0; background: #008080';
    });
    const { x, y, width, height } = (await main()).bounds;
    screen.hand('key', '--repeat', '4', 'ctrl+plus');
    // The window keeps its width of 800, so a page that counts less than 550 is enlarged more than
    // 1.45 times.
    await page.waitForFunction(() => innerWidth < 550);
    const corner = () => screen.colourAt(x + width - 5, y + height - 5);
    await vi.waitFor(() => expect(corner()).toBe('008080'));
    screen.hand('key', 'ctrl+0');
    await page.waitForFunction(() => innerWidth === 800);
  });

  test('who prints a page sees first how it comes out', async () => {
    await page.evaluate(async () => {
      // A picture that is only visible in print. A background colour wouldn't be printed.
      const red = `<svg xmlns="http://www.w3.org/2000/svg"><rect width="9999" height="9999" fill="#c00000"/></svg>`;
      const picture = Object.assign(new Image(), { id: 'printed' });
      picture.src = `data:image/svg+xml,${encodeURIComponent(red)}`;
      picture.style.cssText = 'position: fixed; inset: 0; width: 100%; height: 100%';
      // Hides the picture on the screen but not in print, so its red can only come from the
      // preview.
      const onScreen = new CSSStyleSheet({ media: 'screen' });
      onScreen.replaceSync('#printed { visibility: hidden }');
      document.adoptedStyleSheets.push(onScreen);
      await picture.decode();
      document.body.append(picture);
      // `print` holds the page's script until the preview is closed. Run later, it lets this
      // evaluation return first, so that the test can go on meanwhile.
      setTimeout(() => {
        print();
        picture.remove();
      });
    });
    const { x, y } = (await main()).bounds;
    await vi.waitFor(() => expect(screen.colourAt(x + 200, y + 250)).toBe('c00000'));
    screen.hand('key', 'Escape');
    // The picture is removed only after `print` has returned, so its absence shows that Escape
    // closed the preview.
    await page.waitForFunction(() => !document.querySelector('#printed'));
  });

  test('the number of unread messages stands before its title', async () => {
    // Reads the title that the desktop shows, not the one that the page has.
    const shown = () => screen.hand('getactivewindow', 'getwindowname');
    const tell = (count: number) =>
      page.evaluate((unread) => window.zxBridge?.send('updateTray', unread), count);
    await tell(3);
    await vi.waitFor(() => expect(shown()).toBe('(3) Pellin'));
    await tell(12);
    await vi.waitFor(() => expect(shown()).toBe('(12) Pellin'));
    await tell(0);
    await vi.waitFor(() => expect(shown()).toBe('Pellin'));
  });

  test('it comes back from the taskbar as large as it went, unless the host wants it small by then', async () => {
    // Kept for the whole test, because a hidden or minimized window can't be found as the active
    // one.
    const id = screen.hand('getactivewindow');
    const toggle = () => page.evaluate(() => window.zxBridge?.send('maximizeToggle'));
    const expectWide = (isWide: boolean) =>
      vi.waitFor(() => {
        // Measured from outside, as the desktop sees it. 1200 lies between the normal width of 800
        // and that of the maximized window.
        const [, width] = /WIDTH=(\d+)/.exec(screen.hand('getwindowgeometry', '--shell', id)) ?? [];
        expect(Number(width) > 1200).toBe(isWide);
      });
    // A page that tests look into hears nothing of its window's focus, and doesn't tell the host.
    const untilHeard = (state: object) =>
      vi.waitFor(async () => {
        await client.chooseWindow((await main()).id);
        expect(await main()).toMatchObject(state);
      });
    const untilAway = async (state: object) => {
      await vi.waitFor(async () => expect(await main()).toMatchObject(state));
      // The desktop lets it fly there.
      const seen = () => screen.hand('search', '--onlyvisible', '--class', 'Pellin');
      await vi.waitFor(() => expect(seen()).toBe(''));
    };
    const hide = () => {
      // Closing the main window only hides it, so the same `id` can be activated later.
      screen.hand('key', 'alt+F4');
      return untilAway({ isVisible: false });
    };
    const minimize = async () => {
      screen.hand('windowminimize', '--sync', id);
      await untilHeard({ isMinimized: true });
      await untilAway({ isMinimized: true });
    };
    const activate = async () => {
      screen.hand('windowactivate', '--sync', id);
      await untilHeard({ isVisible: true, isMinimized: false });
    };
    // The host's own way back, whereas `activate` is the desktop's way.
    const show = () => client.fireTray('click');

    await toggle();
    await expectWide(true);
    await hide();
    await activate();
    await expectWide(true);
    // Tries both ways out with both ways back. Each round starts with a wide window, makes it
    // small while it is away, and widens it again at the end for the next round.
    for (const goAway of [hide, minimize]) {
      for (const comeBack of [activate, show]) {
        // No hand is quicker behind a window that has just grown.
        await wait(500);
        await goAway();
        await toggle();
        await comeBack();
        await expectWide(false);
        await toggle();
        await expectWide(true);
      }
    }
    // Leaves the window in its normal size for the tests that follow.
    await toggle();
    await expectWide(false);
  });

  test('a file that the user chooses is replaced by what is saved', async () => {
    const answer = await page.evaluate(() => window.zxBridge?.send('printToPDF', 'notes'));
    expect(answer).toEqual({ isOk: true, pdfPath: saved });
    // The match is tied to the start of the file, so the "older" from the setup must be gone and
    // not just added to.
    expect(readFileSync(saved, 'latin1')).toMatch(/^%PDF/);
  });

  test('where the system lends no dialog, ours finds folders, empty ones too', async () => {
    for (const name of ['zenity', 'kdialog']) {
      // Neither program prints a path now, which leaves the client to its own dialog. The mode
      // only counts for the new `kdialog`; `zenity` keeps the one it was given in the setup.
      writeFileSync(join(programs, name), '#!/bin/sh\nexit 255\n', { mode: 0o755 });
    }
    const outer = mkdtempSync(join(programs, 'outer-'));
    mkdirSync(join(outer, 'empty'));
    // Not awaited yet, as the answer comes only after the keys below have chosen a folder.
    const chosen = page.evaluate(
      (defaultPath) => window.zxBridge?.send('choosePath', { defaultPath }),
      outer,
    );
    // The dialog takes the keys once it is there.
    await vi.waitFor(() => expect(page.locator('html > div').count()).resolves.toBe(1));
    // The empty folder is the only entry, so one step down reaches it.
    screen.hand('key', 'Down', 'Return');
    expect(await chosen).toBe(join(outer, 'empty'));
  });
});
