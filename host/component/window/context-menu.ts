import { basename } from 'node:path';
import { type ContextMenuParams, Menu, type MenuItemConstructorOptions } from 'electron';
import { picPreviewPage } from '../../config';
import type { MainLogic } from '../../main-logic';
import type { HostWindow, Page } from '../../types';
import { tellPage } from './tell-page';

/** The panel of the picture viewer with the text found in a picture. */
const OCR_PANEL_TITLE = '从图片中提取到的文字';

type Entry = MenuItemConstructorOptions | false | undefined;

interface Clicked {
  main: MainLogic;
  page: Page;
  params: ContextMenuParams;
  /** The page is an embedded view with a history of its own. */
  isView: boolean;
}

export function bindContextMenu(
  main: MainLogic,
  win: HostWindow,
  page: Page,
  isView = false,
): void {
  page.on('context-menu', (event, params) => {
    event.preventDefault();
    const template = contextMenu({ main, page, params, isView });
    if (template.length) Menu.buildFromTemplate(template).popup({ window: win });
  });
}

/** The entries that apply, with a separator between the groups that have any. */
export function contextMenu(clicked: Clicked): MenuItemConstructorOptions[] {
  const aboutPicture = isPicPreview(clicked.page)
    ? [deleting(clicked), picture(clicked)]
    : [[...deleting(clicked), ...picture(clicked)]];
  return [
    history(clicked),
    undoing(clicked),
    copying(clicked),
    selecting(clicked),
    ...aboutPicture,
    saving(clicked),
    pictureViewer(clicked),
  ]
    .map((group) => group.filter((entry) => !!entry))
    .filter((group) => group.length > 0)
    .flatMap((group, index) => (index ? [{ type: 'separator' } as const, ...group] : group));
}

function history({ page, isView }: Clicked): Entry[] {
  if (!isView) return [];
  const { navigationHistory: past } = page;
  return [
    past.canGoBack() && { label: '后退', click: () => past.goBack() },
    past.canGoForward() && { label: '前进', click: () => past.goForward() },
  ];
}

function undoing({ page, params: { isEditable, editFlags } }: Clicked): Entry[] {
  return [
    isEditable && editFlags.canUndo && { label: '撤销', click: () => page.undo() },
    isEditable && editFlags.canRedo && { label: '恢复', click: () => page.redo() },
  ];
}

function canCopyText({ selectionText, editFlags }: ContextMenuParams): boolean {
  return selectionText !== '' && editFlags.canCopy;
}

function copying({ page, params }: Clicked): Entry[] {
  const { isEditable, editFlags, selectionText } = params;
  const canPaste = isEditable && editFlags.canPaste;
  return [
    selectionText !== '' &&
      isEditable &&
      editFlags.canCut && { label: '剪切', click: () => page.cut() },
    canCopyText(params) && { label: '复制', click: () => page.copy() },
    canPaste && { label: '粘贴', click: () => page.paste() },
    canPaste && { label: '粘贴并匹配样式', click: () => page.pasteAndMatchStyle() },
  ];
}

function selecting({ page, params: { isEditable, editFlags, titleText } }: Clicked): Entry[] {
  const canSelect = (isEditable && editFlags.canSelectAll) || titleText === OCR_PANEL_TITLE;
  return [canSelect && { label: '全选', click: () => page.selectAll() }];
}

function deleting({ page, params: { isEditable, editFlags, selectionText } }: Clicked): Entry[] {
  const canDelete = selectionText !== '' && isEditable && editFlags.canDelete;
  return [canDelete && { label: '删除', click: () => page.delete() }];
}

function isPicture({ mediaType, srcURL }: ContextMenuParams): boolean {
  return mediaType === 'image' && srcURL !== '';
}

function picture({ page, params }: Clicked): Entry[] {
  return [
    isPicture(params) && {
      label: canCopyText(params) ? '复制图片' : '复制',
      click: () => page.copyImageAt(params.x, params.y),
    },
  ];
}

function saving({ page, params }: Clicked): Entry[] {
  return [
    isPicture(params) && { label: '另存为...', click: () => page.downloadURL(params.srcURL) },
  ];
}

function pictureViewer({ main, page, params }: Clicked): Entry[] {
  if (!isPicture(params) || !isPicPreview(page)) return [];
  return [
    {
      label: '转发...',
      click: () => {
        main.mainWindow?.plCustomizedShow();
        tellPage(main.mainWindow?.webContents, 'sendImgFileToConv', { imgUrl: params.srcURL });
      },
    },
    { label: '提取文字', click: () => tellPage(page, 'getImgOcrTxt') },
  ];
}

function isPicPreview(page: Page): boolean {
  return (page.getURL().split(/[?#]/, 1)[0] ?? '').endsWith(basename(picPreviewPage));
}
