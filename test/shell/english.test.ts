/*
 * Leads one client through its screens in English, from the login to being logged out, and checks
 * them for Chinese text. A screen is a name and a function that brings it up; read() goes through
 * such a table in its order, checks each one, and closes it if told how. The tests share the page
 * and build on each other: the first logs in and the last ends the session, so neither can change
 * places with the rest. The server plays the other side, with single refusals, a broken line, an
 * invitation and a logout from elsewhere.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { SAMPLE, SPECIAL_ACCOUNTS } from '../../server/index';
import type { TestServer } from '../../server/testing';
import { inEnglish, openInEnglish } from '../tools/english';
import { closeNewest } from '../tools/layers';
import { untilLoggedIn } from '../tools/login-screen';
import { rowOf } from '../tools/opened';
import { openingsOf } from '../tools/openings';

const GROUP = 'Lunch & Learn';

/** Meetings take them for a camera and a microphone. */
const DEVICES = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];

/**
 * The key is handed to expectEnglish as the name of the screen; the function leads there and may
 * return anything.
 */
type Screens = Record<string, () => Promise<unknown>>;

let server: TestServer;
let page: Page;
let expectEnglish: (what: string) => Promise<void>;

beforeAll(async () => {
  // There the client draws the bar of its window itself.
  const opened = await openInEnglish({ system: 'windows 10.0.19045', args: DEVICES });
  ({ server, page, expectEnglish } = opened);
  return opened.close;
});

/**
 * Gives a function that presses the button, so that it fits into a table of screens; to press at
 * once takes a second pair of brackets, as in press('登录')(). With several buttons of that name,
 * the last in the document is taken.
 */
const press = (name: string) => () =>
  page
    .getByRole('button', { name: inEnglish(name) })
    .last()
    .click();
const click = (selector: string) => () => page.locator(selector).first().click();
const goBack = () => page.keyboard.press('Escape');

async function typeIn(account: string, password: string = SAMPLE.password): Promise<void> {
  await page.locator('[name=username]').fill(account);
  await page.locator('[name=password]').fill(password);
  await page.keyboard.press('Enter');
}

/** One after the other, from the first screen to that of a logged-in user. */
const LOGIN: Screens = {
  'the QR code': () => page.getByTitle(inEnglish('切换到账号密码登录模式')).waitFor(),
  'the code by SMS, and what is missing': async () => {
    await press('切换到账号密码登录模式')();
    // Nothing is filled in yet, which brings up the notes on what is missing.
    await press('登录')();
  },
  countries: click('.login-country'),
  'the password, and what is missing': async () => {
    // Closes the list of countries that the screen before has left open.
    await goBack();
    await press('使用账号密码登录')();
    await press('登录')();
  },
  'a forgotten password': press('忘记密码'),
  'the address of the server': async () => {
    await goBack();
    await click('.login-foot .tool')();
    await press('设置服务器地址')();
  },
  'a wrong password': async () => {
    await goBack();
    await typeIn(SAMPLE.account, 'wrong');
    await page.locator('[role=alert]').first().waitFor();
  },
  'two accounts to choose from': async () => {
    await typeIn(SPECIAL_ACCOUNTS.twoCorps);
    await page.locator('.login-accounts').waitFor();
  },
  'a device that is new': async () => {
    await press('返回')();
    await typeIn(SPECIAL_ACCOUNTS.newDevice);
    await page.getByRole('button', { name: inEnglish('返回账密登录') }).waitFor();
  },
  'the first screen': async () => {
    await press('返回账密登录')();
    await typeIn(SAMPLE.account);
    await untilLoggedIn(page);
  },
};

/**
 * Object.entries keeps the order in which such names are written, and some screens can be reached
 * only from the one before. Without close, each stays as it is and the next starts from there.
 */
async function read(screens: Screens, close: () => Promise<unknown> = async () => {}) {
  for (const [name, go] of Object.entries(screens)) {
    await go();
    await expectEnglish(name);
    await close();
  }
}

test('whoever logs in reads English', () => read(LOGIN));

async function openGroup(group = GROUP): Promise<void> {
  await page.locator('.panel-frame-nav [data-appid=message]').click();
  await rowOf(page, group).click();
  await page.locator('.im-content-list-item').last().waitFor();
}

/** Screens and panels that lie above nothing. */
const PLACES: Screens = {
  'a chat with messages of all kinds': () => openGroup(),
  mentions: click('.msg-train .at'),
  reactions: click('.msg-train .emoji'),
  'messages from followed people': click('.msg-train .follow'),
  'messages for later': click('.msg-train .todo'),
  chats: click('.msg-train .is-open'),
  contacts: click('.panel-frame-nav [data-appid=contact]'),
  apps: click('.panel-frame-nav [data-appid=workbench]'),
  teams: click('.panel-frame-nav [data-appid=vantry]'),
  favourites: click('.panel-frame-nav [data-appid=favorite]'),
  'the status': click('.my-work-info'),
  'the own card': click('.panel-frame-top img'),
};

/**
 * poll calls closeNewest again and again until it gives 0, so several layers can go one after the
 * other.
 */
const closeAll = () => expect.poll(() => closeNewest(page)).toBe(0);

test('every place is English', () => read(PLACES, closeAll));

const searchTab = (name: string) => async () => {
  const tabs = page.locator('.search-panel');
  await tabs.getByRole('tab', { name: inEnglish(name) }).click();
  await tabs.locator('.item-content.active').waitFor();
};

const searchFor = (words: string) => async () => {
  await page.getByRole('combobox', { name: inEnglish('搜索') }).fill(words);
  await page.locator('.search-panel .item-content.active').waitFor();
};

test('the search is English, whatever it finds', async () => {
  await openGroup();
  // Nothing is closed between these: the tabs show the hits for the letter a, and the empty word
  // comes last to bring back the remembered ones.
  await read({
    'no word yet': () => page.getByRole('combobox', { name: inEnglish('搜索') }).click(),
    'all that is found': searchFor('a'),
    contacts: searchTab('联系人'),
    groups: searchTab('群聊'),
    messages: searchTab('聊天记录'),
    files: searchTab('文件'),
    'public accounts': searchTab('公众号'),
    articles: searchTab('公众号消息'),
    nothing: searchFor('qqqqzz'),
    'the last words': searchFor(''),
  });
  await goBack();
});

test('whatever opens above a chat is English', async () => {
  await openGroup();
  await page.locator('.msg-rich-text-inner').click();
  await page.keyboard.type('Hello');
  await page.keyboard.press('Enter');
  await page.locator('.im-content-list-item', { hasText: 'Hello' }).last().waitFor();
  const openings = Object.entries(openingsOf(() => page, GROUP, inEnglish));
  // Each opening is a pair, one function to open and one for the box to wait for; both become one
  // step that ends when the box is there.
  const screens = openings.map(([name, [open, box]]) => [
    name,
    () => open().then(() => box().waitFor()),
  ]);
  await read(Object.fromEntries(screens), closeAll);
});

test('contacts are English, and whatever the first of each list shows', async () => {
  await click('.panel-frame-nav [data-appid=contact]')();
  const lists = page.locator('.collapse-title');
  // all() takes the headings once, before the first click. Counting starts at 0, so the second
  // list is reported as list 1.
  for (const [place, list] of (await lists.all()).entries()) {
    await list.click();
    await page.locator('.collapse-item-active [role=treeitem]').first().click();
    await expectEnglish(`list ${place}`);
  }
});

test('settings are English, and whatever lies behind them', async () => {
  await openGroup('桌面端项目组');
  const tabOf = (name: string) => () =>
    page
      .getByRole('tab', { name: inEnglish(name), exact: true })
      .first()
      .click();
  const closeDialog = async () => {
    const dialog = page.locator('.kv-modal:visible');
    // Escape is pressed only for a visible dialog; without one it would go to whatever lies below,
    // which the next screens may still need. If there is none, the wait ends at once.
    if (await dialog.count()) await goBack();
    await dialog.waitFor({ state: 'detached' });
  };
  await press('群设置')();
  await read(
    {
      'the code of a group': press('群二维码'),
      'its announcement': press('群聊公告'),
      'what its owner may switch': tabOf('设置'),
    },
    closeDialog,
  );
  await closeAll();
  const fromMenu = (entry: string) => async () => {
    await page.locator('.panel-frame-bom .nav-item').last().click();
    await page.getByRole('menuitem', { name: inEnglish(entry) }).click();
    await page.getByRole('dialog').waitFor();
  };
  await read(
    {
      'the newest version': fromMenu('检查更新'),
      downloads: async () => {
        await fromMenu('偏好设置')();
        await press('下载记录')();
      },
      'categories of chats': async () => {
        await fromMenu('偏好设置')();
        await press('打开会话分组管理界面，进行分组设置')();
      },
    },
    closeAll,
  );
});

/**
 * Takes the last child, so that an older notice that is still there isn't taken for the new one.
 */
const notice = () => page.locator('.message-modal-warp > *').last();

/** From the menu of the newest message. */
const withMessage = (entry: string) => async () => {
  await page.locator('.im-content-list-item .msg-info').last().click({ button: 'right' });
  await page.getByRole('menuitem', { name: inEnglish(entry) }).click();
  await notice().waitFor();
};

test('what the client tells is English, also when the server is silent', async () => {
  await openGroup();
  await read({
    'a message without words': async () => {
      await page.locator('.msg-rich-text-inner').click();
      await page.keyboard.press('Enter');
      await notice().waitFor();
    },
    'a new favourite': withMessage('收藏'),
    'a mark that the server refuses': async () => {
      // Lies ready before the click, because it answers one request, that of the mark.
      server.answerOnce('10017', { err_code: '31' });
      await withMessage('标记')();
    },
  });
  const comeBack = server.goOffline();
  await read(
    {
      'a broken line': () => page.locator('.connection-bar > div').waitFor(),
      'a favourite that can’t be kept': withMessage('收藏'),
      'a message that isn’t sent': async () => {
        await page.locator('.msg-rich-text-inner').click();
        await page.keyboard.type('Is anybody there?');
        await page.keyboard.press('Enter');
      },
      'a card without answers': click('.panel-frame-top img'),
      'contacts without answers': click('.panel-frame-nav [data-appid=contact]'),
      'apps without answers': click('.panel-frame-nav [data-appid=workbench]'),
    },
    closeAll,
  );
  // The tests after this one need the server, so the line is restored and the bar has to go before
  // the test ends.
  comeBack();
  await page.locator('.connection-bar > div').waitFor({ state: 'detached' });
});

test('meetings are English, from the call to the end', async () => {
  // The call comes from another account over the server alone; the client on the screen only
  // receives it.
  const lisi = await server.login('lisi');
  await lisi.post('im/conference/create', { media: '2', users: [SAMPLE.uid] });
  await read({
    'an invitation': () => page.locator('.conference-receive').waitFor(),
    'the window of a meeting': async () => {
      await press('接听')();
      await page.getByRole('button', { name: inEnglish('邀请成员') }).waitFor();
    },
    'whom to invite': press('邀请成员'),
    'the way out': async () => {
      // Closes the choice of whom to invite, which lies above the button to hang up.
      await goBack();
      await press('挂断')();
    },
  });
});

test('who is logged out elsewhere, and who chooses a first password, reads English', () =>
  read({
    'another device': async () => {
      server.kick(SAMPLE.uid, 'elsewhere');
      // Waits for a time such as 09:41 in the dialog, a sign that its text has been filled in.
      const told = page.getByRole('dialog').getByText(/\d\d:\d\d/);
      await told.waitFor();
    },
    'a first password': async () => {
      // The last button of the dialog leads back to the login, where the account for a first login
      // is asked for a new password.
      await page.getByRole('dialog').getByRole('button').last().click();
      await typeIn(SPECIAL_ACCOUNTS.firstLogin);
      await page.getByPlaceholder(inEnglish('请再次输入新密码')).waitFor();
    },
  }));
