/*
 * Bundles the shared utilities into a bare page in a temporary folder, opens it in a real browser,
 * and checks what copying puts on the clipboard and which size a local picture reports. The
 * utilities are assigned to `window`, so the tests call them by name in strings that the page
 * evaluates. Page and clipboard are shared by the tests; those that copy put their own content
 * into the body first.
 */
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { build } from 'esbuild';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';

const folder = mkdtempSync(join(tmpdir(), 'pellin-clipboard-'));
let browser: Browser;
let page: Page;

beforeAll(async () => {
  // The entry exists only as text, so its relative imports are resolved from the working
  // directory, which has to be the project's root.
  await build({
    stdin: {
      contents: `import './gallery/start';
        import * as utils from './varnet/shared/shared-utils';
        Object.assign(window, utils);`,
      resolveDir: process.cwd(),
    },
    bundle: true,
    outfile: join(folder, 'utils.js'),
  });
  writeFileSync(
    join(folder, 'index.html'),
    '<!doctype html><body><script src="utils.js"></script>',
  );
  browser = await chromium.launch({ executablePath: findBrowser() });
  const context = await browser.newContext({ permissions: ['clipboard-read', 'clipboard-write'] });
  page = await context.newPage();
  // Chromium treats a `file:` page as a secure context; without one `navigator.clipboard` would be
  // undefined.
  await page.goto(pathToFileURL(join(folder, 'index.html')).href);
});
afterAll(async () => {
  await browser.close();
  rmSync(folder, { recursive: true });
});

/**
 * Reads the first clipboard item as an object from type to content. Text comes back as it is,
 * while a picture is reduced to whether it has any bytes, which gives results such as `{
 * 'image/png': true }`.
 */
const clipboard = () =>
  page.evaluate(async () => {
    const [item] = await navigator.clipboard.read();
    const parts = (item?.types ?? []).map(async (type) => {
      const blob = await item?.getType(type);
      return [type, type.startsWith('image') ? blob?.size !== 0 : await blob?.text()];
    });
    return Object.fromEntries(await Promise.all(parts));
  });

/** Puts a JPEG picture on the page. */
const showPicture = () =>
  page.evaluate(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 8, height: 8 });
    canvas.getContext('2d')?.fillRect(0, 0, 8, 8);
    // The paragraph forbids selection, so a copy that relied on selecting the picture would have
    // to deal with that.
    document.body.innerHTML = '<p style="user-select: none"><img alt="x"></p>';
    const [image] = document.images;
    if (image) image.src = canvas.toDataURL('image/jpeg');
    // Setting `src` loads the picture asynchronously; without this wait a copy could start before
    // there are pixels.
    await image?.decode();
  });

test('a JPEG picture is copied as PNG, with its HTML and a text', async () => {
  await showPicture();
  expect(await page.evaluate(`copyElement(document.images[0], '[图片]')`)).toBe(true);
  expect(await clipboard()).toEqual({
    'text/plain': '[图片]',
    'text/html': expect.stringContaining('<img'),
    'image/png': true,
  });
  // With `true` as the third argument the picture goes alone, without HTML or text beside it.
  expect(await page.evaluate(`copyElsToClipboard(document.body, '', true)`)).toBe(true);
  expect(await clipboard()).toEqual({ 'image/png': true });
});

test('a picture that is gone copies nothing when it was to be copied alone', async () => {
  // A known text goes in first. Finding it again afterwards shows that the failed copy left the
  // clipboard untouched.
  await page.evaluate(`copyText('before')`);
  await page.evaluate(`document.body.innerHTML = '<img src="gone.png">'`);
  expect(await page.evaluate(`copyElsToClipboard(document.images[0], '', true)`)).toBe(false);
  expect(await clipboard()).toEqual({ 'text/plain': 'before' });
});

test('without a clipboard the page’s copy command serves, also where nothing can be selected', async () => {
  await page.evaluate(`document.body.innerHTML = '<p style="user-select: none"><b>bold</b></p>'`);
  // The rejected write forces the other way of copying. Besides the result, the style of the
  // paragraph and the selection are returned, since both must be as they were before the copy.
  const done = await page.evaluate(`(async () => {
    const write = navigator.clipboard.write;
    navigator.clipboard.write = () => Promise.reject(new Error('refused'));
    const result = await copyElement(document.querySelector('b'));
    navigator.clipboard.write = write;
    return [result, document.querySelector('p').style.userSelect, String(getSelection())];
  })()`);
  expect(done).toEqual([true, 'none', '']);
  expect(await clipboard()).toMatchObject({ 'text/plain': 'bold' });
});

test('a local picture tells its size, and anything else has none', async () => {
  // The SVG declares 30 by 20 and gets a blob address; plain text can't be decoded as a picture
  // and yields zeros instead of an error.
  expect(
    await page.evaluate(`(async () => {
      const { width, height, blobUrl } = await getImgFileInfo(
        new Blob(['<svg xmlns="http://www.w3.org/2000/svg" width="30" height="20"/>'], { type: 'image/svg+xml' }),
      );
      return [width, height, blobUrl.slice(0, 5), await getImgFileInfo(new Blob(['text']))];
    })()`),
  ).toEqual([30, 20, 'blob:', { width: 0, height: 0 }]);
});
