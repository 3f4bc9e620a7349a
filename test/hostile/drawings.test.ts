import { expect, test } from 'vitest';
import { SAMPLE, startServer } from '../../server/index';
import { IMAGE } from '../../server/world/body';
import { post } from '../../server/world/inbox';
import { singleWith } from '../../server/world/messages';
import { LUNCH } from '../../server/world/sample/groups';
import { oneOfEachKind, postTo } from '../tools/kinds';
import { startLoggedIn } from '../tools/login-screen';
import { LONGEST_PAUSE_MS, longestTask } from '../tools/measure';
import { rowOf } from '../tools/opened';

const LEVELS = 6;

/** Each level shows the one before eight times. */
function heavyDrawing(): Buffer {
  let levels = '<path id="l0" d="M0 0h1v1z"/>';
  for (let level = 1; level <= LEVELS; level += 1) {
    levels += `<g id="l${level}">${`<use href="#l${level - 1}"/>`.repeat(8)}</g>`;
  }
  const shown = `<defs>${levels}</defs><use href="#l${LEVELS}"/>`;
  return Buffer.from(
    `<svg xmlns="http://www.w3.org/2000/svg" width="40" height="40">${shown}</svg>`,
  );
}

test('a colleague’s drawing shows neither as his portrait nor as a picture, and stops nobody', async () => {
  const server = await startServer();
  const { world } = server;
  const colleague = [...world.users.values()].find(({ name }) => name === '李四');
  if (!colleague) throw new Error('The sample lacks its people');
  // A server that looks at names only takes it for a picture.
  world.files.addMade('drawn', 'me.png', 'image/svg+xml', heavyDrawing());
  colleague.avatar = 'drawn';
  const picture = { mid: 'drawn', n: 'me.png', w: 40, h: 40, s: 2000, ext: 'png' };
  const body = { r: { type: IMAGE }, u: { uid: colleague.uid }, dt: [{ img: picture }] };
  const conversation = singleWith(world, SAMPLE.uid, colleague.uid);
  post(world, conversation, { from: colleague.uid, type: IMAGE, body: JSON.stringify(body) });

  // The logo of an app may lie where people's files do.
  const calendar = world.apps.get('2002');
  if (!calendar) throw new Error('The sample lacks its apps');
  const logo = Buffer.from('<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9"/>');
  world.files.addMade('logo', 'logo.svg', 'image/svg+xml', logo);
  world.apps.set('2002', { ...calendar, logo: 'logo' });

  postTo(world, LUNCH, oneOfEachKind(world));

  const { client, page } = await startLoggedIn(server);
  const pause = await longestTask(page, async () => {
    await rowOf(page, '李四').click();
    await page.locator('.im-content-list-item').last().locator('.svg-picture-gone').waitFor();
  });
  expect(pause).toBeLessThan(LONGEST_PAUSE_MS);
  // Those that come with the server do show.
  await page.locator('.im-session-list img.ulogo[src*="/fed/drawings"]').first().waitFor();
  await page.locator('[data-appid="2002"] img.app-icon').waitFor();
  await page.locator(`.im-session-list li[data-sid="${LUNCH}"]`).click();
  // Cards name a logo by its id alone.
  await page.locator('.mini-icon:not(.img-placeholder) img').waitFor();
  await page.locator('.footer-tools').getByTitle('表情').click();
  const emoji = page.locator('.emo-grid img').first();
  await expect.poll(() => emoji.evaluate((one: HTMLImageElement) => one.naturalWidth)).not.toBe(0);
  expect(await rowOf(page, '李四').locator('img.ulogo').count()).toBe(0);
  await client.close();
  await server.close();
});
