/*
 * Checks what contextMenu offers for a given click, without showing a menu. `open` lays the
 * details of a case over an empty click and builds the entries, and `labels` turns them into one
 * string that shows both order and grouping. One case also runs an entry's click handler, with the
 * shared fake main window receiving the message.
 */
import type { ContextMenuParams, MenuItemConstructorOptions } from 'electron';
import { expect, test } from 'vitest';
import { FakeWindow, fakeMain, fakePage } from '../../fakes';
import { contextMenu } from './context-menu';

/**
 * canRedo is false while the rest are true, so a field must get undo without redo.
 */
const everything = {
  canUndo: true,
  canRedo: false,
  canCut: true,
  canCopy: true,
  canPaste: true,
  canDelete: true,
  canSelectAll: true,
};
const nothing = {
  isEditable: false,
  selectionText: '',
  srcURL: '',
  mediaType: 'none',
  titleText: '',
};
const picture = { mediaType: 'image', srcURL: 'https://a.example/a.png' };
/**
 * The query has to be cut off before the file name is compared, or this address would not count as
 * the viewer.
 */
const viewer = 'file:///out/pages/pic-preview.html?x=1';

const main = fakeMain({ mainWindow: new FakeWindow() });
function open(clicked: object, url?: string, isView = false): MenuItemConstructorOptions[] {
  const page = Object.assign(fakePage(url), {
    navigationHistory: { canGoBack: () => true, canGoForward: () => false },
  });
  // Later spreads win, so a case overrides the empty click. The edit flags allow nearly everything
  // even outside a field, so entries missing there are missing because of isEditable or the
  // selection.
  const params = { ...nothing, editFlags: everything, ...clicked } as unknown as ContextMenuParams;
  return contextMenu({ main, page, params, isView });
}
/**
 * A separator has no label and shows as a bar.
 */
const labels = (entries: MenuItemConstructorOptions[]) =>
  entries.map(({ label }) => label ?? '|').join(' ');

test.each([
  ['an empty place', {}, ''],
  ['a text field', { isEditable: true }, '撤销 | 粘贴 粘贴并匹配样式 | 全选'],
  ['chosen text', { selectionText: 'a' }, '复制'],
  [
    'chosen text in a field',
    { isEditable: true, selectionText: 'a' },
    '撤销 | 剪切 复制 粘贴 粘贴并匹配样式 | 全选 | 删除',
  ],
  ['a picture', picture, '复制 | 另存为...'],
  ['a picture without an address', { ...picture, srcURL: '' }, ''],
])('%s', (_, clicked, expected) => {
  expect(labels(open(clicked))).toBe(expected);
});

test('an embedded page can go back', () => {
  expect(labels(open({ selectionText: 'a' }, undefined, true))).toBe('后退 | 复制');
});

test('the viewer offers the text found, and what else can be done with a picture', () => {
  expect(labels(open({ titleText: '从图片中提取到的文字' }, viewer))).toBe('全选');
  const menu = open({ ...picture, selectionText: 'a' }, viewer);
  expect(labels(menu)).toBe('复制 | 复制图片 | 另存为... | 转发... 提取文字');
  const forward = menu.find(({ label }) => label === '转发...') as { click?: () => void };
  forward.click?.();
  expect(main.mainWindow?.webContents.send).toHaveBeenCalledWith('sendImgFileToConv', {
    imgUrl: picture.srcURL,
  });
});
