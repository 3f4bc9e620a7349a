import { once } from 'node:events';
import type { Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { type RunningServer, startServer } from '../server/index';
import { chooseServer, logIn, startClient, startLoggedIn } from './login-screen';
import { sendingScript } from './two-people';

const CONVERSATION = '羽毛球群';

const ready = async (page: Page): Promise<string> => {
  await page.addScriptTag({ content: await sendingScript() });
  const found = await page.waitForFunction((title) => {
    const sessions = [...(globalThis.__zxImStore__?.state.session.sessionInfo.values() ?? [])];
    return sessions.find((session) => session.title === title)?.id;
  }, CONVERSATION);
  return String(await found.jsonValue());
};

/** What stands under the text in the open conversation. */
const messagesOf = (page: Page, sessionId: string, text: string) =>
  page.evaluate(
    ([id = '', val]) => {
      const { messageInfo, messageList } = globalThis.__zxImStore__?.state.message ?? {};
      return (messageList?.get(id) ?? []).flatMap((entry) => {
        const message = messageInfo?.get(entry.id);
        return JSON.stringify(message?.msg).includes(`"${val}"`)
          ? [{ id: entry.id, hasFailed: message?.sendError === true }]
          : [];
      });
    },
    [sessionId, text],
  );

const postedTo = ({ world }: RunningServer, id: string, text: string) =>
  [...world.conversations.values()]
    .filter(({ ids }) => ids.includes(id))
    .flatMap(({ messages }) => messages)
    .filter(({ body }) => body.includes(`"${text}"`));

test.each([
  ['before the server has it', 'request'],
  ['before its answer comes', 'answer'],
] as const)('a message outlives a crash %s', async (_when, lost) => {
  const server = await startServer();
  const first = await startLoggedIn(server);
  const sessionId = await ready(first.page);
  // Also for people who want no offline data on this machine.
  await first.page.evaluate(() =>
    globalThis.__zxMainStore__?.action.mainInfo.setLocaIdxDb?.(false),
  );
  server.lose('10008', lost);
  const text = `written ${lost}`;
  const asked = server.next('10008');
  await first.page.evaluate(
    ([id = '', val]) =>
      void window.sending.sendMessages({ sessionId: id, messageType: '1', value: { val } }),
    [sessionId, text],
  );
  await asked;
  const browser = first.page.context().browser();
  const crash = await browser?.newBrowserCDPSession();
  crash?.send('Browser.crash').catch(() => {});
  await once(first.client.process, 'exit');

  const { client, page } = await startClient(server, { home: first.client.home });
  // The crash may have taken it along.
  await chooseServer(page, server.address);
  await logIn(page);
  await ready(page);
  await page.evaluate((id) => globalThis.__zxImStore__?.action.session.setCurrent(id), sessionId);
  const hasFailed = lost === 'request';
  await expect.poll(() => messagesOf(page, sessionId, text)).toMatchObject([{ hasFailed }]);
  if (hasFailed) {
    const [{ id } = { id: '' }] = await messagesOf(page, sessionId, text);
    await page.evaluate(
      ([conversation = '', serverId = '']) =>
        void window.sending.sendMsg({ sessionId: conversation, serverId, clientId: serverId }),
      [sessionId, id],
    );
    const arrived = { hasFailed: false };
    await expect.poll(() => messagesOf(page, sessionId, text)).toMatchObject([arrived]);
  }
  expect(postedTo(server, sessionId, text)).toHaveLength(1);
  await client.close();
  await server.close();
});
