/*
 * Drives the built component gallery in a real Chromium and checks how dialogs, drop-downs, toasts
 * and tips behave under mouse and keyboard. One browser page is shared by the tests and loaded
 * afresh before each, so what a test opens doesn't outlive it. Errors that the page reports
 * meanwhile gather in one list, which has to be empty after each test. The later tests judge the
 * gallery as a whole: they run functions inside the page or ask the browser for its accessibility
 * tree, and expect an empty list of offenders, so that a failure names the culprits.
 */
import { type Browser, chromium, type Locator, type Page } from 'playwright-core';
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, it, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { buildGallery } from '../../scripts/gallery';

let browser: Browser;
let address: string;
let page: Page;
/**
 * Filled by the page's listeners, emptied before each test and checked after it. It is emptied in
 * place, because the listeners keep pushing into this same array.
 */
const complaints: string[] = [];
beforeAll(async () => {
  // Neither needs the other, so the browser starts while the gallery is being built.
  [browser, address] = await Promise.all([
    chromium.launch({ executablePath: findBrowser() }),
    buildGallery(),
  ]);
  page = await browser.newPage({ viewport: { width: 1200, height: 800 } });
  page.on('pageerror', (error) => complaints.push(error.message));
  page.on('console', (line) => {
    // One specimen shows what becomes of a picture that isn't there.
    if (line.type() === 'error' && !line.location().url.endsWith('missing.png')) {
      complaints.push(line.text());
    }
  });
});
afterAll(() => browser.close());

beforeEach(async () => {
  complaints.length = 0;
  // The page is shared, so the pointer would still rest where the last test left it and could
  // hover something right after loading.
  await page.mouse.move(600, 5);
  // Takes back the scheme that the contrast test sets, which would otherwise outlast the reload.
  await page.emulateMedia({ colorScheme: null });
  await page.goto(`${address}?en`);
  await page.waitForSelector('.gallery');
});
afterEach(() => expect(complaints).toEqual([]));

/**
 * Chains the presses, each starting when the one before has been handled. press('Enter',
 * 'ArrowDown', 'Enter') is three key strokes in that order.
 */
const press = (...keys: string[]) =>
  keys.reduce((before, key) => before.then(() => page.keyboard.press(key)), Promise.resolve());
/**
 * The exact match matters, since 'bottomRight' would also find 'bottomRightEdge'. The default for
 * the second parameter is read at each call, when the page exists.
 */
const button = (name: string, within: Page | Locator = page) =>
  within.getByRole('button', { name, exact: true });
const dialog = (name: string) => page.getByRole('dialog', { name });
const focused = () => page.evaluate('document.activeElement.textContent');
const section = (name: string) => page.getByRole('region', { name, exact: true });
/**
 * An overlay inside something inert is passed over, so a menu that has been made inert no longer
 * counts as open.
 */
const menu = () => page.locator('.kv-dropdown--overlay:not([inert] *)').getByRole('menu');

describe('a dialog', () => {
  it('is opened, walked through and closed by keys alone', async () => {
    await button('Leave group').focus();
    await press('Enter');
    await dialog('Leave group').waitFor();
    // Six steps forward and six back; the focus has to be inside a dialog after each of them, also
    // where it wraps around at an end.
    for (let step = 0; step < 12; step += 1) {
      await press(step < 6 ? 'Tab' : 'Shift+Tab');
      expect(await page.evaluate(`document.activeElement.closest('.kv-modal') !== null`)).toBe(
        true,
      );
    }
    // A button that is disabled while it works loses the focus like this.
    await page.evaluate('document.activeElement.blur()');
    // After the blur the body has the focus, so this Tab has to be led back into the dialog, to
    // its first control, and not into the page behind it.
    await press('Tab');
    expect(await page.evaluate(`document.activeElement.className`)).toContain('kv-modal--close');
    await press('Escape');
    await dialog('Leave group').waitFor({ state: 'hidden' });
    expect(await focused()).toBe('Leave group');
  });

  it('lies above the one that it was opened from, and Esc ends it first', async () => {
    await button('Leave group').click();
    await button('Another dialog').click();
    await dialog('Rename').getByRole('textbox').fill('Emma');
    await press('Escape');
    await dialog('Rename').waitFor({ state: 'hidden' });
    expect(await focused()).toBe('Another dialog');
    expect(await dialog('Leave group').isVisible()).toBe(true);
    await press('Escape');
    await dialog('Leave group').waitFor({ state: 'hidden' });
  });

  it('holds a drop-down that one click opens and a click elsewhere in the dialog closes', async () => {
    await button('Leave group').click();
    const group = dialog('Leave group');
    await button('History', group).click();
    await menu().waitFor();
    // A menu that took the opening click for a click elsewhere would close a moment after it
    // appeared. The pause lets that happen, as isVisible looks once and doesn't wait.
    await page.waitForTimeout(300);
    expect(await menu().isVisible()).toBe(true);
    await group.getByText('You will get no more messages').click();
    await menu().waitFor({ state: 'detached' });
    expect(await group.isVisible()).toBe(true);

    // A dialog opened from the menu gives the focus back to what opened the menu.
    await button('History', group).focus();
    await press('Enter', 'ArrowDown', 'Enter');
    await dialog('Rename').waitFor();
    await press('Escape');
    await expect.poll(focused).toBe('History');
  });

  it('holds a date panel that one click opens and a click elsewhere in the dialog closes', async () => {
    await button('In a dialog', section('Dates')).click();
    const remind = dialog('Remind me at');
    const field = remind.getByRole('textbox');
    const calendar = dialog('Choose a date');
    await field.click();
    // Without the exact match '20' would also find '2024'. The same number can stand among the
    // days and among the hours, so the first one in document order is taken.
    await calendar.getByText('20', { exact: true }).first().click();
    await calendar.getByText('09', { exact: true }).first().click();
    // A day and an hour were clicked; minutes and seconds stay at zero. Choosing doesn't close the
    // panel, which the next line checks.
    expect(await field.inputValue()).toBe('Mar 20, 2024 09:00:00');
    expect(await calendar.isVisible()).toBe(true);
    await remind.locator('.kv-modal--head').click();
    await calendar.waitFor({ state: 'detached' });

    await field.press('Enter');
    // One step to the right of the 20th is the 21st. Enter takes it and closes the calendar, but
    // must not end the dialog around it.
    await press('ArrowRight', 'Enter');
    await calendar.waitFor({ state: 'detached' });
    expect(await field.inputValue()).toBe('Mar 21, 2024 09:00:00');
    expect(await remind.isVisible()).toBe(true);
  });
});

describe('a drop-down', () => {
  it.each([
    ['left: 0; top: 0', 'bottomRight'],
    ['right: 0; top: 0', 'bottomRightEdge'],
    ['left: 0; bottom: 0', 'topLeftEdge'],
    ['right: 0; bottom: 0', 'bottomLeft'],
  ])('at { %s } stays inside the window', async (place, placement) => {
    const anchor = button(placement, section('Drop-downs'));
    // The callback runs in the page and can't see the test's variables, so the style is handed
    // over as an argument.
    await anchor.evaluate((element, css) => {
      const box = element.closest<HTMLElement>('.kv-dropdown');
      if (box) box.style.cssText = `position: fixed; ${css}`;
    }, place);
    await anchor.click();
    await menu().waitFor();
    const { left, top, right, bottom } = await menu().evaluate((box) =>
      box.getBoundingClientRect(),
    );
    // The smallest of the four distances to the window's edges, whose size is set in beforeAll. A
    // menu that ends at 1210 gives 1200 - 1210 = -10 and fails.
    expect(Math.min(left, top, 1200 - right, 800 - bottom)).toBeGreaterThanOrEqual(0);
  });

  it('follows the pointer onto its menu, and goes when the pointer leaves', async () => {
    await button('Hover', section('Drop-downs')).hover();
    await menu().getByText('Add a list').hover();
    // Time enough for a delayed closing to show itself, had the way from the button to the menu
    // counted as leaving.
    await page.waitForTimeout(300);
    expect(await menu().isVisible()).toBe(true);
    await page.mouse.move(600, 5);
    await menu().waitFor({ state: 'detached' });
  });

  it.each([
    ['Move to', 'click', 'ArrowDown'],
    ['Hover', 'focus', 'Enter'],
    ['Right-click', 'focus', 'Shift+F10'],
  ] as const)('%s: after a %s, %s leads into the menu, and Esc back', async (name, reach, key) => {
    const anchor = button(name, section('Drop-downs'));
    // The table is constant, so this is known to be 'click' or 'focus', both methods of a locator.
    await anchor[reach]();
    await press(key);
    await expect.poll(() => page.evaluate(`document.activeElement.role`)).toBe('menuitem');
    await press('Escape');
    await expect.poll(focused).toBe(name);
  });

  it('opens at the pointer by a right-click', async () => {
    const anchor = button('Right-click', section('Drop-downs'));
    await anchor.click({ button: 'right', position: { x: 10, y: 10 } });
    const box = await anchor.boundingBox();
    const place = await menu().boundingBox();
    // With precision 0 the two may differ by less than half a pixel: for a button at 40 the menu
    // has to start between 49.5 and 50.5.
    expect(place?.x).toBeCloseTo((box?.x ?? 0) + 10, 0);
    await page.mouse.click(600, 5);
    await menu().waitFor({ state: 'detached' });
  });
});

test('a toast tells and goes, and takes no clicks from what lies below', async () => {
  await button('success', section('Toasts')).click();
  const toast = page.getByRole('status').getByText('Copied to the clipboard.');
  await toast.waitFor();
  expect(await toast.evaluate((element) => getComputedStyle(element).pointerEvents)).toBe('none');
  await toast.waitFor({ state: 'detached' });
});

test('a tip shows beside its anchor, for the pointer and for the keyboard', async () => {
  const anchor = button('bottomRight', section('Tips'));
  const tip = page.getByRole('tooltip');
  await anchor.hover();
  const [above, below] = [await anchor.boundingBox(), await tip.boundingBox()];
  // The tip begins 10 pixels below the anchor's lower edge: an anchor at 100 that is 32 high puts
  // it at 142.
  expect(below?.y).toBeCloseTo((above?.y ?? 0) + (above?.height ?? 0) + 10, 0);
  await page.mouse.move(600, 5);
  await tip.waitFor({ state: 'detached' });
  // Makes the keyboard the last input used, so that the focus set by script next isn't taken for
  // one that came from the pointer.
  await press('Tab');
  await anchor.focus();
  await tip.waitFor();
});

/**
 * Runs inside the page, so it may use nothing from outside itself. Endless animations are left out
 * because their promise never resolves and the test would hang on it.
 */
function animationsEnd(): Promise<unknown> {
  const isEndless = ({ effect }: Animation) => effect?.getComputedTiming().endTime === Infinity;
  const ending = document.getAnimations().filter((animation) => !isEndless(animation));
  return Promise.all(ending.map(({ finished }) => finished));
}

/** Texts whose colour differs too little from what lies behind them; what is disabled may be faint. */
function faintTexts(): string[] {
  type Colour = [number, number, number, number];
  // One pixel is painted and read back, which turns whatever notation the browser gives for a
  // colour into four bytes.
  const canvas = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true });
  const read = (css: string): Colour => {
    if (!canvas) return [0, 0, 0, 0];
    // Without this a translucent colour would mix with the one read before it.
    canvas.clearRect(0, 0, 1, 1);
    canvas.fillStyle = css;
    canvas.fillRect(0, 0, 1, 1);
    const [r = 0, g = 0, b = 0, a = 0] = canvas.getImageData(0, 0, 1, 1).data;
    return [r, g, b, a / 255];
  };
  // Lays a colour over an opaque one. Black at half opacity over white gives 0 × 0.5 + 255 × 0.5 =
  // 127.5 for each channel.
  const over = ([r, g, b, a]: Colour, [x, y, z]: Colour): Colour => {
    const mix = (front: number, back: number) => front * a + back * (1 - a);
    return [mix(r, x), mix(g, y), mix(b, z), 1];
  };
  // Climbs the ancestors until a background is opaque, then lays the translucent ones over it on
  // the way back. Above the root it assumes white.
  const behind = (element: Element | null): Colour => {
    if (!element) return [255, 255, 255, 1];
    const own = read(getComputedStyle(element).backgroundColor);
    return own[3] === 1 ? own : over(own, behind(element.parentElement));
  };
  // Relative luminance as WCAG defines it, from 0 for black to 1 for white. The division by 3294
  // joins two steps, by 255 and by 12.92.
  const light = ([r, g, b]: Colour) => {
    const part = (value: number) =>
      value <= 10 ? value / 3294 : ((value / 255 + 0.055) / 1.055) ** 2.4;
    return 0.2126 * part(r) + 0.7152 * part(g) + 0.0722 * part(b);
  };
  // Text may be translucent itself, so it is laid over its background first. The ratio runs from 1
  // for equal colours to 1.05 / 0.05 = 21 for black on white.
  const contrast = (element: Element) => {
    const back = behind(element);
    const [a, b] = [light(over(read(getComputedStyle(element).color), back)), light(back)];
    return (Math.max(a, b) + 0.05) / (Math.min(a, b) + 0.05);
  };
  // Counts an element's own text nodes, not those of its descendants, so a container isn't judged
  // for text that its children colour. An input keeps its text outside the child nodes and is
  // named separately.
  const hasText = (element: Element) =>
    [...element.childNodes].some((node) => node.nodeType === 3 && node.textContent?.trim()) ||
    (element instanceof HTMLInputElement && element.type === 'text');
  return [...document.querySelectorAll('body *')]
    .filter((element) => hasText(element) && element.checkVisibility())
    .filter((element) => !element.closest(':disabled, .disabled, .disable, [inert], script'))
    .filter((element) => contrast(element) < 4.5)
    .map(
      (element) => `${element.className} ${element.textContent} ${contrast(element).toFixed(2)}`,
    );
}

test.each(['light', 'dark'] as const)(
  'every text can be read in the %s scheme',
  async (colorScheme) => {
    await page.emulateMedia({ colorScheme });
    await button('Leave group').click();
    await button('History').click();
    // Computed styles are those of the moment, so a colour still in transition would be measured
    // halfway.
    await page.evaluate(animationsEnd);
    expect(await page.evaluate(faintTexts)).toEqual([]);
  },
);

test('every control has a name', async () => {
  await button('Leave group').click();
  const session = await page.context().newCDPSession(page);
  const { nodes } = await session.send('Accessibility.getFullAXTree');
  const controls = ['button', 'textbox', 'checkbox', 'switch', 'menuitem', 'dialog', 'image'];
  // An absent name and an empty one count alike. Nodes that the browser leaves out of the tree for
  // assistive technology are passed over.
  const nameless = nodes.filter(
    ({ ignored, role, name }) => !ignored && controls.includes(role?.value) && !name?.value,
  );
  // The markup is fetched so that a failure shows which element lacks its name.
  const elements = nameless.map(({ backendDOMNodeId: backendNodeId }) =>
    session.send('DOM.getOuterHTML', { backendNodeId }),
  );
  expect((await Promise.all(elements)).map(({ outerHTML }) => outerHTML)).toEqual([]);
});

test('a hostile text of 100,000 letters stays text, and stays where it belongs', async () => {
  await button('Hostile text').click();
  await expect.poll(() => page.locator('.kv-modal').count()).toBe(2);
  const parts = page.locator('.kv-modal, .kv-modal [class], .kv-message-notice');
  const outside = await parts.evaluateAll((all) =>
    all
      .filter((part) => {
        const { left, right } = part.getBoundingClientRect();
        // The search starts at the parent, so a dialog isn't measured against itself. What has no
        // dialog around it is measured against the window.
        const around = part.parentElement?.closest('.kv-modal')?.getBoundingClientRect();
        return left < (around?.left ?? 0) || right > (around?.right ?? innerWidth);
      })
      .map((part) => part.className),
  );
  expect(outside).toEqual([]);
  // Such an image would exist if the text had been parsed as markup.
  expect(await page.locator('img[src=x]').count()).toBe(0);
});
