/*
 * Builds the context menu of a page anew for each click, from what the platform reports about the
 * clicked place. Each helper returns one group of entries, in which an entry that doesn't apply is
 * false. contextMenu puts the groups in order, drops what is false or empty, and sets separators
 * between the rest. The handlers keep the page and the click's parameters, so they act later on
 * the same page that was clicked.
 */
import { basename } from 'node:path';
import { type ContextMenuParams, Menu, type MenuItemConstructorOptions } from 'electron';
import { picPreviewPage } from '../../config';
import { words } from '../../language';
import type { MainLogic } from '../../main-logic';
import type { HostWindow, Page } from '../../types';
import { tellPage } from './tell-page';

/**
 * Calls words() at each use, so no label is fixed when the module loads.
 */
const labels = () => words().host.menu;

/**
 * The falsy members let a helper write `condition && entry`. contextMenu filters them out before
 * the platform sees the template.
 */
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
    // A click where nothing applies leaves an empty template, and then no menu pops up.
    if (template.length) Menu.buildFromTemplate(template).popup({ window: win });
  });
}

/** The entries that apply, with a separator between the groups that have any. */
export function contextMenu(clicked: Clicked): MenuItemConstructorOptions[] {
  // In the viewer, deleting and copying a picture are two groups with a separator between them.
  // Elsewhere they share one group.
  const aboutPicture = isPicPreview(clicked.page)
    ? [deleting(clicked), picture(clicked)]
    : [[...deleting(clicked), ...picture(clicked)]];
  // The order here is the order in the menu. Separators are added after empty groups are gone, so
  // the index counts only groups that show: with copying and saving left, copying is at 0 and gets
  // none, saving is at 1 and gets one before it.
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
  // Only embedded views get these entries; the window's own page never does.
  if (!isView) return [];
  const { navigationHistory: past } = page;
  return [
    past.canGoBack() && { label: labels().back, click: () => past.goBack() },
    past.canGoForward() && { label: labels().forward, click: () => past.goForward() },
  ];
}

function undoing({ page, params: { isEditable, editFlags } }: Clicked): Entry[] {
  return [
    isEditable && editFlags.canUndo && { label: labels().undo, click: () => page.undo() },
    isEditable && editFlags.canRedo && { label: labels().redo, click: () => page.redo() },
  ];
}

/**
 * Shared by `copying` and `picture`, so the picture's label changes exactly when the entry for
 * copying text is there too.
 */
function canCopyText({ selectionText, editFlags }: ContextMenuParams): boolean {
  return selectionText !== '' && editFlags.canCopy;
}

function copying({ page, params }: Clicked): Entry[] {
  const { isEditable, editFlags, selectionText } = params;
  // Both ways of pasting depend on this one condition, so they appear together or not at all.
  const canPaste = isEditable && editFlags.canPaste;
  return [
    selectionText !== '' &&
      isEditable &&
      editFlags.canCut && { label: labels().cut, click: () => page.cut() },
    canCopyText(params) && { label: labels().copy, click: () => page.copy() },
    canPaste && { label: labels().paste, click: () => page.paste() },
    canPaste && { label: labels().pasteText, click: () => page.pasteAndMatchStyle() },
  ];
}

function selecting({ page, params: { isEditable, editFlags, titleText } }: Clicked): Entry[] {
  // The viewer's panel with the text of a picture is no field, and known by its tooltip.
  const isFoundText = titleText === words().picViewer.found;
  // The viewer's panel is not editable, so its text is let through without a look at the edit
  // flags.
  const canSelect = (isEditable && editFlags.canSelectAll) || isFoundText;
  return [canSelect && { label: labels().selectAll, click: () => page.selectAll() }];
}

function deleting({ page, params: { isEditable, editFlags, selectionText } }: Clicked): Entry[] {
  const canDelete = selectionText !== '' && isEditable && editFlags.canDelete;
  return [canDelete && { label: labels().delete, click: () => page.delete() }];
}

/**
 * An image without an address counts as no picture, since saving and sending on both need the
 * address.
 */
function isPicture({ mediaType, srcURL }: ContextMenuParams): boolean {
  return mediaType === 'image' && srcURL !== '';
}

function picture({ page, params }: Clicked): Entry[] {
  return [
    isPicture(params) && {
      label: canCopyText(params) ? labels().copyPicture : labels().copy,
      // Copies by the position of the click, which was fixed when the menu was built, and not by
      // the picture's address.
      click: () => page.copyImageAt(params.x, params.y),
    },
  ];
}

function saving({ page, params }: Clicked): Entry[] {
  return [
    isPicture(params) && { label: labels().saveAs, click: () => page.downloadURL(params.srcURL) },
  ];
}

function pictureViewer({ main, page, params }: Clicked): Entry[] {
  if (!isPicture(params) || !isPicPreview(page)) return [];
  return [
    {
      label: labels().sendOn,
      // The main window is looked up at the time of the click and brought up before it gets the
      // picture's address. Without a main window nothing happens. Reading the text, in contrast,
      // is asked of the viewer's own page.
      click: () => {
        main.mainWindow?.plCustomizedShow();
        tellPage(main.mainWindow?.webContents, 'sendImgFileToConv', { imgUrl: params.srcURL });
      },
    },
    { label: labels().readText, click: () => tellPage(page, 'getImgOcrTxt') },
  ];
}

function isPicPreview(page: Page): boolean {
  return (page.getURL().split(/[?#]/, 1)[0] ?? '').endsWith(basename(picPreviewPage));
}
