import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../scripts/browser';
import { buildGallery, peopleOf } from '../scripts/gallery';
import { type RunningServer, startServer } from '../server/index';

let browser: Browser;
let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const content = fileURLToPath(new URL('../out', import.meta.url));
  [browser, server] = await Promise.all([
    chromium.launch({ executablePath: findBrowser() }),
    startServer({ content }),
  ]);
  page = await browser.newPage({ viewport: { width: 1000, height: 760 } });
});
afterAll(async () => {
  await browser.close();
  await server.close();
});

test.each(['util', 'util.min'])(
  'a page that loads %s from the content folder asks the server by keys',
  async (file) => {
    await page.goto(`${server.address}/?widget=1`);
    await page.waitForSelector('#app-main > *');
    const url = `${server.address}/fed/web-cdn/js/tamsel/1.1.3/${file}.js`;
    await page.addScriptTag({ url });
    const ask = `Tamsel.setUrl(${JSON.stringify(server.address)});
Tamsel.ajax('manage.dept.get', { did: '0' })`;
    expect(await page.evaluate(ask)).toMatchObject({ err_code: '10000007' });
    const builds = `Promise.all(['tamsel', 'tool-tree-audit-platform', 'kv-tool-tree-pc-management'].map(
  (name) => System.import(name),
)).then(([{ version }, Audit, { onExpand, Backstage }]) => [
  version,
  typeof new Audit({ cids: [] }).onExpand,
  typeof onExpand,
  KVcomponent.Tree.Backstage === Backstage,
])`;
    expect(await page.evaluate(builds)).toEqual(['1.1.3', 'function', 'function', true]);
  },
);

test.each(['Audit console', 'Management console'])(
  'the picker of the %s opens departments, searches, and hands over who was chosen',
  async (name) => {
    await page.goto('about:blank');
    await page.goto(`${await buildGallery()}?en${peopleOf(server.address)}`);
    const section = page.getByRole('region', { name: 'Choosing people as an administrator' });
    await section.getByRole('button', { name }).click();
    const picker = page.getByRole('dialog', { name });
    const dept = picker.getByRole('treeitem', { name: '产品研发中心' });
    await dept.click();
    await expect.poll(() => dept.getAttribute('aria-expanded')).toBe('true');
    await picker.locator('[aria-level="3"]').first().waitFor();
    await picker.getByRole('textbox').fill('李四');
    await picker.getByRole('option', { name: '李四' }).click();
    await picker.getByRole('button', { name: '确定' }).click();
    expect(await section.getByRole('status').textContent()).toBe('李四');
  },
);
