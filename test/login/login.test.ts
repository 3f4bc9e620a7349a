/*
 * Drives the desktop client's login page against a sample server: by password, choice of
 * organisation, text message, QR code, new device and first password, and then through what can
 * end or disturb a session. One server and one client serve the whole run. Each test therefore
 * begins with open(), which wipes what the page stored and reloads it, or with openLoggedIn(),
 * which adds a login. restart() puts a new client in the shared variable, so a page fetched before
 * it must not be used afterwards.
 */
import type { Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test, vi } from 'vitest';
import {
  type RunningServer,
  SAMPLE,
  SPECIAL_ACCOUNTS,
  startServer,
  status,
} from '../../server/index';
import {
  chooseServer,
  FRAME,
  type LoginScreen,
  logIn,
  MAIN_PAGE,
  showPasswordView,
  startClient,
  typePassword,
  untilLoggedIn,
} from '../tools/login-screen';

let server: RunningServer;
/** One client serves all tests. */
let screen: LoginScreen | undefined;

// Starts the server alone; the client comes with the first open().
beforeAll(async () => {
  server = await startServer();
});

afterAll(async () => {
  // No client exists if the first open() failed, and the server still has to be closed then.
  await screen?.client.close();
  await server.close();
});

/** The login page, as a newcomer finds it. */
async function open(): Promise<Page> {
  // Skipped on the first call, when there is no client yet. Session storage survives a reload, so
  // without the clearing the login of the test before would still be there.
  if (screen) {
    await screen.page.evaluate('localStorage.clear(); sessionStorage.clear()');
    await screen.page.reload();
    await screen.page.waitForSelector('.login-column');
  }
  // Starts a client once, then keeps it. The server is chosen on each call, also after the storage
  // has been wiped.
  screen ??= await startClient(server);
  await chooseServer(screen.page, server.address);
  return screen.page;
}

async function openLoggedIn(): Promise<Page> {
  const page = await open();
  await logIn(page);
  return page;
}

/**
 * The home folder is read before the old client leaves and is handed to the new one, which so
 * finds what the first one kept on disk. Storage is left alone here, unlike in open().
 */
async function restart(): Promise<Page> {
  const home = screen?.client.home;
  await screen?.client.leave();
  screen = await startClient(server, { home });
  return screen.page;
}

/**
 * Undefined while no client runs or no window shows the main page, so callers have to repeat the
 * question.
 */
const mainWindow = async () =>
  (await screen?.client.windows())?.find(({ url }) => url.includes(MAIN_PAGE));

test('password: a wrong one is refused in words, the right one opens the main window', async () => {
  const page = await open();
  await showPasswordView(page);
  const password = page.getByPlaceholder('请输入密码');
  // Reads the message through the field's aria-describedby, which proves that it belongs to the
  // field and isn't just somewhere on the page. Without that attribute the result is null.
  const said = () =>
    password.evaluate((field) => {
      const ids = field.getAttribute('aria-describedby');
      return ids && document.getElementById(ids)?.textContent;
    });
  await typePassword(page, SAMPLE.account, '');
  await expect.poll(said).toBe('请输入密码');
  await typePassword(page, SAMPLE.account, 'wrong');
  await expect.poll(said).toBe('账号或密码错误');
  // It stays until the next try.
  await page.locator('.login-logo').click();
  // Polling would be content with the first look, while the message is still there. So the test
  // lets half a second pass after the click elsewhere and then looks once.
  await page.waitForTimeout(500);
  expect(await said()).toBe('账号或密码错误');
  await typePassword(page);
  await untilLoggedIn(page);
  // The window may get its size a little after the login is done, so the comparison is repeated
  // until it holds. A window that isn't found yet counts as a failed try.
  await vi.waitFor(async () =>
    expect(await mainWindow()).toMatchObject({
      isResizable: true,
      bounds: { width: 950, height: 650 },
    }),
  );
});

test('a person of two organisations chooses one', async () => {
  const page = await open();
  await showPasswordView(page);
  await typePassword(page, SPECIAL_ACCOUNTS.twoCorps);
  const accounts = page.locator('.login-accounts li');
  // count() doesn't wait, so the second entry has to be there before the entries are counted.
  await accounts.nth(1).waitFor();
  expect(await accounts.count()).toBe(2);
  await accounts.nth(1).getByRole('button').click();
  await untilLoggedIn(page);
});

test('text message: the code is sent once, and lets the user in', async () => {
  const page = await open();
  const toSms = page.getByTitle('切换到账号密码登录模式');
  // The page may open in one view or the other. isVisible() answers at once, so a missing switch
  // costs no time.
  if (await toSms.isVisible()) await toSms.click();
  // Types the number with a dash after the first digit: 12345 would become 1-2345. The login has
  // to cope with that.
  await page.getByPlaceholder('请输入手机号码').fill(`1-${SAMPLE.phone.slice(1)}`);
  // The server is shared and may have had such requests before, so the test compares with this
  // count and not with zero.
  const sent = server.received('im/get/captcha').length;
  const button = page.getByRole('button', { name: /获取验证码/ });
  await button.click();
  await expect.poll(() => button.isDisabled()).toBe(true);
  // The button counts the seconds down in its label, as in "(59s)", and is disabled meanwhile.
  // Together with the single request this shows that a second code can't be asked for at once.
  expect(await button.textContent()).toMatch(/\(\d+s\)$/);
  expect(server.received('im/get/captcha')).toHaveLength(sent + 1);
  await page.getByPlaceholder('请输入验证码').fill(SAMPLE.smsCode);
  await page.getByRole('button', { name: '登录', exact: true }).click();
  await untilLoggedIn(page);
});

test('QR code: scanned on the phone, the client goes in', async () => {
  const page = await open();
  const toQr = page.getByTitle('切换到二维码登录模式');
  if (await toQr.isVisible()) await toQr.click();
  // There must be a code on the page before the server acts as if a phone had scanned it.
  await page.locator('.login-qr img').waitFor();
  server.scanQrCode();
  await untilLoggedIn(page);
});

test('a new device asks for the code that was sent to the phone', async () => {
  const page = await open();
  await showPasswordView(page);
  await typePassword(page, SPECIAL_ACCOUNTS.newDevice);
  await page.getByRole('button', { name: '返回账密登录' }).waitFor();
  await page.getByPlaceholder('请输入验证码').fill(SAMPLE.smsCode);
  await page.keyboard.press('Enter');
  await untilLoggedIn(page);
});

// The last column is the position in the list of organisations, counted from 0, or undefined where
// no list appears. It is tested for truth below, so it has to be above 0.
test.each([
  ['a first login', SPECIAL_ACCOUNTS.firstLogin, undefined],
  ['the first login to one of two organisations', SPECIAL_ACCOUNTS.twoCorps, 1],
])('%s sets a password of its own', async (_what, account, organisation) => {
  // Changes the server's users in place. The loop doesn't stop at the first match, so an account
  // with a user in each of two organisations is prepared in both.
  for (const user of server.world.users.values()) {
    if (user.account === account) user.choseOwnPassword = false;
  }
  const page = await open();
  await showPasswordView(page);
  await typePassword(page, account);
  if (organisation) {
    await page.locator('.login-accounts li').nth(organisation).getByRole('button').click();
  }
  const next = page.getByPlaceholder('请输入新密码');
  await next.fill('short');
  // Both fields get the same text, so the refusal can't come from a difference between them.
  await page.getByPlaceholder('请再次输入新密码').fill('short');
  await page.keyboard.press('Enter');
  await page.getByText('新密码不符合要求').waitFor();
  await next.fill('Brand-new 1');
  await page.getByPlaceholder('请再次输入新密码').fill('Brand-new 1');
  await page.keyboard.press('Enter');
  await untilLoggedIn(page);
});

test('after a restart the client logs in by itself, and no token lies in the clear', async () => {
  const page = await openLoggedIn();
  const stored = await page.evaluate(() => JSON.stringify(localStorage));
  const token = await page.evaluate(() => JSON.stringify(sessionStorage));
  // The token may lie in JSON within JSON, where quotes carry backslashes; hence the optional
  // ones. From refreshToken\":\"abc\" the group takes abc.
  const [, refreshToken] = /refreshToken\\?":\\?"\\?"?([^"\\]+)/.exec(token) ?? [];
  if (refreshToken) expect(stored).not.toContain(refreshToken);
  await untilLoggedIn(await restart());
});

test('another device sends this one off, and the login page says so', async () => {
  const page = await openLoggedIn();
  server.kick(SAMPLE.uid, 'elsewhere');
  const notice = page.getByRole('dialog');
  await notice.waitFor();
  expect(await notice.textContent()).toMatch(/\d{4}-\d\d-\d\d \d\d:\d\d:\d\d/);
  await notice.getByRole('button').last().click();
  await page.waitForSelector('.login-column');
});

test('a refresh token that has expired leads back to the login page, with the reason', async () => {
  await openLoggedIn();
  // Prepared after the login and before the restart, so that the refresh at the new client's start
  // gets this answer.
  server.answerOnce('v1/refreshToken', { err_code: '10000017' });
  const page = await restart();
  await page.getByText('登录已过期').waitFor();
  await page.waitForSelector('.login-column');
});

test('a server that is ill at the start keeps nobody out for good', async () => {
  await openLoggedIn();
  server.answerOnce('v1/refreshToken', status(500));
  const page = await restart();
  // The error was prepared for one request, so the retry gets the server's usual answer and the
  // stored login still counts.
  await page.getByRole('button', { name: '重试' }).click();
  await untilLoggedIn(page);
});

test('a server that goes away brings one notice, and its return takes it away', async () => {
  const page = await openLoggedIn();
  // goOffline() returns the function that brings the server back.
  const back = server.goOffline();
  const notice = page.locator('.connection-bar > div');
  await notice.waitFor();
  expect(await notice.count()).toBe(1);
  back();
  // The client connects again in its own time, which can take longer than the usual wait. The main
  // frame must still be there afterwards: the user wasn't logged out.
  await notice.waitFor({ state: 'detached', timeout: 40_000 });
  expect(await page.locator(FRAME).count()).toBe(1);
});
