import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { type RunningServer, SAMPLE } from '../../server/index';
import type { Client } from '../tools/launch';
import { openClient } from '../tools/opened';

let server: RunningServer;
let client: Client;
let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ server, client, page } = opened);
  await page.waitForFunction(() => Reflect.get(window, '__zxDesktop__'));
  return opened.close;
});

test('a page of the organisation learns through the host who is logged in', async () => {
  await page.evaluate(
    (url) => window._zx_funs?.openBrowserWindow({ url }),
    `${server.address}/workbench/approval`,
  );
  const app = await client.page('workbench/approval');
  const ask = (action: string) => app.evaluate((name) => window.zxBridge?.callAppSdk(name), action);
  await expect
    .poll(() => ask('commonParams'))
    .toMatchObject({
      errCode: 0,
      data: { uid: SAMPLE.uid, hostDomain: expect.stringMatching(/^http/) },
    });
  expect(await ask('toConversation')).toMatchObject({ errCode: 504 });
  expect(await ask('navToChat')).toEqual({ errCode: 0, errMsg: 'ok' });
});
