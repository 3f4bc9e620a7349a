import { expect, test } from 'vitest';
import { SAMPLE } from '../server/index';
import { removeMember } from '../server/world/groups';
import { aliasesOf } from '../server/world/keepings';
import { openInBrowser } from './opened';

const GROUP = '桌面端项目组';

test('who was cut off hears of what changed meanwhile, without logging in anew', async () => {
  const { server, page, close } = await openInBrowser();
  const { world } = server;
  const row = (name: string) =>
    page.locator('.im-session-list li', { has: page.getByTitle(name, { exact: true }) });
  await row(GROUP).click();
  const group = [...world.groups.values()].find(({ name }) => name === GROUP);
  const colleague = [...world.users.values()].find(({ name }) => name === '李四');
  const last = [...(group?.members.keys() ?? [])].at(-1);
  if (!group || !colleague || !last) throw new Error('The sample lacks its people');
  const count = group.members.size;
  await page.getByText(`(${count})`, { exact: true }).waitFor();

  const comeBack = server.goOffline();
  aliasesOf(world, SAMPLE.uid).set(colleague.uid, { alias: '老李', description: '' });
  removeMember(group, last);
  comeBack();
  await row('老李').waitFor();
  await page.getByText(`(${count - 1})`, { exact: true }).waitFor();
  expect(await row('李四').count()).toBe(0);
  await close();
});
