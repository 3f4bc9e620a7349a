import { fileURLToPath } from 'node:url';
import { type Browser, chromium, type Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { buildGallery, peopleOf } from '../../scripts/gallery';
import { type RunningServer, SAMPLE, startServer } from '../../server/index';

const LOGIN = { account: SAMPLE.account, encrypt_type: '1', encrypt_password: SAMPLE.password };

let browser: Browser;
let server: RunningServer;
let page: Page;

beforeAll(async () => {
  const content = fileURLToPath(new URL('../../out', import.meta.url));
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

test.each(['.js', '.min.js'])(
  'a page that loads the %s scripts from the content folder asks the server by keys',
  async (end) => {
    const script = (name: string) =>
      `<script src="/fed/web-cdn/js/tamsel/1.1.3/${name}${end}"></script>`;
    const address = `${server.address}/console`;
    const body = ['util', 'im', 'manage'].map(script).join('');
    await page.route(address, (route) => route.fulfill({ contentType: 'text/html', body }));
    await page.goto(address);
    const ask = `Tamsel.setUrl(${JSON.stringify(server.address)});
Tamsel.ajax('im.login.signin', ${JSON.stringify(LOGIN)}).then(({ access_token }) => {
  Tamsel.setData({ access_token });
  return Promise.all(['create', 'get'].map((name) => Tamsel.ajax('manage.secret.' + name, { a: ['1'] })));
})`;
    const arrived = { err_code: '0', fields: { a: ['1'] } };
    expect(await page.evaluate(ask)).toMatchObject([arrived, arrived]);
  },
);

test('the module loader knows the library and both pickers', async () => {
  await page.goto(`${server.address}/?widget=1`);
  await page.waitForSelector('#app-main > *');
  const builds = `Promise.all(['tamsel', 'tool-tree-audit-platform', 'kv-tool-tree-pc-management'].map(
  (name) => System.import(name),
)).then(([{ version }, Audit, { onExpand, Backstage }]) => [
  version,
  typeof new Audit({ cids: [] }).onExpand,
  typeof onExpand,
  KVcomponent.Tree.Backstage === Backstage,
])`;
  expect(await page.evaluate(builds)).toEqual(['1.1.3', 'function', 'function', true]);
});

test('a debugging tool that lies in the content folder hears the first request, but no secret', async () => {
  const tool = 'window.told = []; window.debugTool = (...entry) => told.push(entry);';
  const tools = '**/js/snorvel/**';
  await page.route(tools, (route) => route.fulfill({ contentType: 'text/javascript', body: tool }));
  await page.goto(`${server.address}/?widget=1&debug=1`);
  await page.waitForSelector('#app-main > *');
  const logIn = `System.import('tamsel').then((Tamsel) => {
  Tamsel.setUrl(${JSON.stringify(server.address)});
  return Tamsel.ajax('im.login.signin', ${JSON.stringify(LOGIN)});
})`;
  const answer = await page.evaluate(logIn);
  expect(answer).toMatchObject({ err_code: '0' });
  const told = () => page.evaluate('JSON.stringify(window.told)');
  await expect.poll(told).toContain('回调');
  expect(await told()).toContain('请求",0,"im.login.signin"');
  expect(await told()).not.toContain(SAMPLE.password);
  expect(await told()).not.toContain(Object(answer).access_token);
  await page.unroute(tools);
});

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
    await picker.getByRole('button', { name: 'OK' }).click();
    expect(await section.getByRole('status').textContent()).toBe('李四');
  },
);
