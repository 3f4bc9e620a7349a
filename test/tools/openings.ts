import type { Locator, Page } from 'playwright-core';
import { rowOf } from './opened';

/**
 * Something that the client can open: how to open it, the box that is then in front, and the
 * element above the chat that it was opened from, if any.
 */
export type Opening = [
  open: () => Promise<unknown>,
  box: () => Locator,
  from?: (() => Locator) | undefined,
];

/** How a control is called, whose Chinese name is given. */
type NameOf = (chinese: string) => string | RegExp;

/**
 * Dialogs, drawers, panels and menus that lie above a group in which something was written. Each
 * way begins at the chat, with nothing else open.
 */
export function openingsOf(
  /** A function, since tests make their lists before there is a page. */
  page: () => Page,
  group: string,
  nameOf: NameOf = (name) => name,
): Record<string, Opening> {
  const message = () => page().locator('.im-content-list-item .msg-info').last();
  const row = () => rowOf(page(), group);
  const entry = (name: string) =>
    page()
      .getByRole('menuitem', { name: nameOf(name), exact: true })
      .first();

  const openMenu = () => message().click({ button: 'right' });
  const press =
    (...names: string[]) =>
    async (): Promise<void> => {
      for (const name of names) {
        await page()
          .getByRole('button', { name: nameOf(name), exact: true })
          .first()
          .click();
      }
    };
  /** An entry in the menu of the message. */
  const choose = (name: string) => async (): Promise<void> => {
    await openMenu();
    await entry(name).click();
  };
  /** From a menu behind a button. */
  const fromMenu = (name: string, one: string) => async (): Promise<void> => {
    await press(name)();
    await entry(one).click();
  };
  const dialog = (open: () => Promise<unknown>): Opening => [
    open,
    () => page().getByRole('dialog').last(),
  ];
  const menu = (open: () => Promise<unknown>): Opening => [
    open,
    () => page().getByRole('menu').last(),
  ];
  const inDrawer = () => page().locator('.chat-drawer');
  const drawer = (name: string): Opening => [press(name), inDrawer];
  /** A dialog that a button in the settings of the chat opens. */
  const fromSettings = (...names: string[]): Opening => [
    press('群设置', ...names),
    () => page().getByRole('dialog').last(),
    inDrawer,
  ];
  const sidePanel = (open: () => Promise<unknown>): Opening => [
    open,
    () => page().locator('.side-iframe'),
  ];

  const card = () => page().locator('.panel-personal');
  const openCard = () =>
    page().locator('.im-content-list-item').last().locator('img').first().click();

  return {
    'the settings of the chat': drawer('群设置'),
    'the marked messages': drawer('标记信息'),
    'shared files': sidePanel(press('群共享')),
    'quick actions': sidePanel(async () => {
      await choose('多选')();
      await press('快捷操作')();
    }),
    'the export of selected messages': dialog(async () => {
      await choose('多选')();
      await fromMenu('更多', '导出')();
    }),
    'the records of the chat': dialog(press('聊天记录')),
    'quick replies': dialog(press('快捷回复')),
    'a strong notice': dialog(press('强通知')),
    'a name card': dialog(press('发送名片')),
    'a message that goes on': dialog(choose('转发')),
    'a message for later': dialog(choose('稍后处理')),
    'a message to delete': dialog(choose('删除')),
    'a new group': dialog(fromMenu('创建群聊、添加联系人', '创建群聊')),
    'a new contact': dialog(fromMenu('创建群聊、添加联系人', '添加联系人')),
    preferences: dialog(fromMenu('设置', '偏好设置')),
    'a new password': dialog(fromMenu('设置', '修改密码')),
    'the end of the login': dialog(fromMenu('设置', '退出登录')),
    'the status': dialog(() => page().locator('.my-work-info').click()),
    favourites: dialog(() => page().locator('[data-appid=favorite]').click()),
    'who has read a message': dialog(() => page().locator('.msg-status-box button').last().click()),
    'the code of a group': fromSettings('群二维码'),
    'the notice of a group': fromSettings('群聊公告'),
    'new members': fromSettings('添加新成员'),
    'leaving a group': fromSettings('退出群聊'),
    'the categories of a chat': [
      async () => {
        await press('群设置')();
        await inDrawer().getByRole('tab').last().click();
        await press('设置分组')();
      },
      () => page().getByRole('dialog').last(),
      inDrawer,
    ],
    'somebody’s card': [openCard, card],
    'what one can do with somebody': [
      async () => {
        await openCard();
        await card().getByTitle(nameOf('更多')).click();
      },
      () => page().getByRole('menu').last(),
      card,
    ],
    'emoji to answer with': [
      async () => {
        await message().hover();
        await page().getByTitle(nameOf('表情回复')).last().click();
      },
      () => page().locator('.panel-right-bar'),
    ],
    'the menu of a message': menu(openMenu),
    'the menu of a conversation': menu(() => row().click({ button: 'right' })),
    'the menu of the client': menu(press('设置')),
    'the menu for new ones': menu(press('创建群聊、添加联系人')),
    'the ways to send': menu(press('发送方式')),
    'files and folders': menu(press('选择文件或文件夹')),
    'the kinds of meetings': menu(press('发起会议')),
    'the menu of the composer': menu(() =>
      page().locator('.msg-rich-text-inner').click({ button: 'right' }),
    ),
    'the menu of the navigation': menu(() =>
      page().locator('[data-appid=message]').click({ button: 'right' }),
    ),
  };
}
