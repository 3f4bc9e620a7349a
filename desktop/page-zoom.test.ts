/*
 * Checks that a zoom factor outlives a restart, by setting it through one set of module instances
 * and reading it back from disk through the next.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, expect, test, vi } from 'vitest';

const userData = mkdtempSync(join(tmpdir(), 'zoom-test-'));
afterAll(() => rmSync(userData, { recursive: true }));

/** How large a page is at first, after a new start. */
async function open(url: string) {
  // Drops the factors that page-zoom caches in its module, so the next import reads the file
  // again. The folder must then be set on the fresh folders module, before the first factor is
  // read.
  vi.resetModules();
  const { setFolder } = await import('./folders');
  setFolder('userData', userData);
  const { PageZoom } = await import('./page-zoom');
  const zoom = new PageZoom();
  zoom.goTo(url);
  return zoom;
}

test('a page is as large as it was before the start, and no other one with it', async () => {
  (await open('file:///pages/main.html?first=1')).factor = 1.5;
  expect((await open('file:///pages/main.html#other')).factor).toBe(1.5);
  const app = await open('https://app.example/a');
  expect(app.factor).toBe(1);
  app.factor = 1.2;
  expect((await open('https://app.example/b')).factor).toBe(1.2);
  (await open('file:///pages/main.html')).factor = 1;
  expect((await open('file:///pages/main.html')).factor).toBe(1);
});
