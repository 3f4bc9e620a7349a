import type { Page } from 'playwright-core';
import { type RunningServer, SAMPLE } from '../../server/index';
import { type Client, type LaunchOptions, launch } from './launch';
import { sharedPages } from './layers';

export const MAIN_PAGE = 'dist/index.html';

/** The frame of a logged-in user. */
export const FRAME = '.panel-frame-nav';

export interface LoginScreen {
  client: Client;
  page: Page;
}

/** Starts the real client and waits for its first screen. */
export async function startClient(
  server: RunningServer,
  options: LaunchOptions = {},
): Promise<LoginScreen> {
  const client = await launch({ spki: server.spki, ...options });
  const page = await client.page(MAIN_PAGE);
  await page.waitForSelector('#app-main > *');
  return { client, page };
}

/** Types the server's address where a newcomer types it. */
export async function chooseServer(page: Page, address: string): Promise<void> {
  await page.locator('.login-foot .tool').click();
  await page.getByRole('button', { name: '设置服务器地址', exact: true }).last().click();
  const field = page.getByRole('textbox', { name: '设置服务器地址' });
  await field.fill(address);
  await field.press('Enter');
  await field.waitFor({ state: 'detached' });
}

/** From whichever view is shown to the one for account and password. */
export async function showPasswordView(page: Page): Promise<void> {
  // Every view has this button. It appears a moment after the page.
  await page.locator('.login-mode').waitFor();
  const fromQr = page.getByTitle('切换到账号密码登录模式');
  if (await fromQr.isVisible()) await fromQr.click();
  const fromSms = page.getByRole('button', { name: '使用账号密码登录' });
  if (await fromSms.isVisible()) await fromSms.click();
}

export async function typePassword(
  page: Page,
  account: string = SAMPLE.account,
  password: string = SAMPLE.password,
): Promise<void> {
  await page.getByPlaceholder('请输入账户名或邮箱地址').fill(account);
  await page.getByPlaceholder('请输入密码').fill(password);
  await page.keyboard.press('Enter');
}

/** Waits for the frame, and for the user's own record: it comes a moment later, and much of the client reads it. */
export async function untilLoggedIn(page: Page): Promise<void> {
  await page.waitForSelector(FRAME);
  await page.waitForFunction(() => {
    const { loginInfo, userInfo } = globalThis.__zxMainStore__?.state ?? {};
    return userInfo?.userInfo.has(String(loginInfo?.loginInfo.get('uid')));
  });
  sharedPages.add(page);
}

export async function logIn(page: Page, account?: string): Promise<void> {
  await showPasswordView(page);
  await typePassword(page, account);
  await untilLoggedIn(page);
}

export async function logOut(page: Page): Promise<void> {
  await page.locator('.panel-frame-bom .nav-item').last().click();
  await page.getByRole('menuitem', { name: '退出登录' }).click();
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await page.waitForSelector('.login-column');
}

/** Waits for the server's list of conversations: from then on no row moves under the mouse. */
export async function untilListed(page: Page): Promise<void> {
  await page.waitForFunction(() => {
    const { sesListUc } = globalThis.__zxImStore__?.state.session ?? {};
    return Boolean(sesListUc?.cli_conversation_uc);
  });
}

/** A client with the sample user logged in, before the whole list of his conversations. */
export async function startLoggedIn(
  server: RunningServer,
  options?: LaunchOptions,
): Promise<LoginScreen> {
  const screen = await startClient(server, options);
  await chooseServer(screen.page, server.address);
  await logIn(screen.page);
  await untilListed(screen.page);
  return screen;
}
