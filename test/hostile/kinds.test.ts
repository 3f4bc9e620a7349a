import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { type RunningServer, startServer } from '../../server/index';
import { BADMINTON, DESIGN, LUNCH, NEWS, PROJECT, RELEASE } from '../../server/world/sample/groups';
import { oneOfEachKind, postTo } from '../tools/kinds';
import type { Client } from '../tools/launch';
import { startLoggedIn } from '../tools/login-screen';
import { LONGEST_PAUSE_MS, longestTask } from '../tools/measure';

/** Somebody who would like to know who reads his messages. */
const asked: string[] = [];
const stranger = createServer(({ url = '' }, response) => {
  asked.push(url);
  response.end();
});
let site = '';

let server: RunningServer;
let client: Client;
let page: Page;

type Leaf = (value: unknown, at: number) => unknown;

/** The same record with other values in it. */
function spoiled(whole: unknown, leaf: Leaf): unknown {
  let count = 0;
  const walk = (part: unknown): unknown => {
    if (Array.isArray(part)) return part.map(walk);
    if (typeof part !== 'object' || part === null) return leaf(part, count++);
    return Object.fromEntries(Object.entries(part).map(([name, inner]) => [name, walk(inner)]));
  };
  return walk(whole);
}

/**
 * Replaces all texts but short numbers: those tell the type of a card, and without it nothing would
 * be shown.
 */
const texts =
  (write: (at: number) => unknown): Leaf =>
  (value, at) =>
    typeof value === 'string' && !/^\d{0,2}$/.test(value) ? write(at) : value;

const STEAL = 'top.stolen = 1';
const markup = () => `"><img src="${site}/markup" onerror="${STEAL}"><svg onload="${STEAL}">`;

const HOSTILE: [what: string, group: string, leaf: Leaf][] = [
  ['markup', LUNCH, texts(markup)],
  ['addresses', BADMINTON, texts((at) => (at % 2 ? `javascript:${STEAL}` : `${site}/address`))],
  ['endless words', DESIGN, texts((at) => ['W', '\u0301', 'a\n', '😀'][at % 4]?.repeat(20_000))],
  ['thousands of code blocks', NEWS, texts((at) => `\`\`\`${at}\`\`\``.repeat(3000))],
  ['impossible sizes', RELEASE, (value, at) => [-1e9, 1e300, 'NaN', value][at % 4]],
  ['nothing that can be read', PROJECT, (_, at) => [{}, null, [[]], true, { toString: 1 }][at % 5]],
];

beforeAll(async () => {
  await new Promise<void>((done) => stranger.listen(0, '127.0.0.1', done));
  site = `http://localhost:${(stranger.address() as AddressInfo).port}`;
  server = await startServer();
  const kinds = oneOfEachKind(server.world);
  for (const [, group, leaf] of HOSTILE) {
    postTo(server.world, group, kinds, (body) => {
      const { dt, ...rest } = JSON.parse(body);
      return JSON.stringify({ ...rest, dt: spoiled(dt, leaf) });
    });
  }
  ({ client, page } = await startLoggedIn(server));
  // Switches code highlighting on, as developers do.
  await page.evaluate(
    () => void globalThis.__zxMainStore__?.action.mainInfo.setCodeHighlight(true),
  );
  await page.reload();
  await page.waitForFunction(() => Reflect.has(window, 'hljs'));
  // High enough to show all messages, so that each loads whatever it can.
  await page.setViewportSize({ width: 1000, height: 5000 });
});

afterAll(async () => {
  await client?.close();
  await server?.close();
  stranger.close();
});

test.each(HOSTILE)('messages of every kind do no harm by %s', async (_what, group) => {
  const name = server.world.groups.get(group)?.name ?? '';
  const items = page.locator('.im-content-list-item');
  const pause = await longestTask(page, async () => {
    await page
      .locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) })
      .click();
    await page.locator('.im-content-head', { hasText: name }).waitFor();
    await expect.poll(() => items.count()).toBeGreaterThan(15);
    await page.waitForTimeout(1000);
    for (const link of await items.locator('a.link-card, .card-details').all()) await link.click();
    for (const quote of await items.locator('.quote-box').all()) {
      await quote.click();
      await page.keyboard.press('Escape');
    }
    const unfold = items.locator('.msg-unfold');
    for (let left = await unfold.count(); left > 0; left -= 1) await unfold.first().click();
    await page.waitForTimeout(500);
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);

  const outside = await page.locator('.im-content-list').evaluate((list) =>
    [...list.querySelectorAll('.msg-info')].flatMap((bubble) => {
      const { left, right } = bubble.getBoundingClientRect();
      const places = [...bubble.querySelectorAll('*')].map((part) => part.getBoundingClientRect());
      return places.some(
        (place) => place.width && (place.left < left - 1 || place.right > right + 1),
      )
        ? [bubble.className]
        : [];
    }),
  );
  expect(outside).toEqual([]);
  expect(await page.evaluate(() => Reflect.has(window, 'stolen'))).toBe(false);
  expect(asked).toEqual([]);
  const opened = (await client.opened()).map(({ target }) => String(target));
  expect(opened.filter((target) => !target.startsWith('http'))).toEqual([]);
});
