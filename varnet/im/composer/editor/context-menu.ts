/*
 * Offers the editor's right-click menu and opens a preview when a picture is double-clicked. A
 * right mousedown notes what was pressed and marks the outer element; the `contextmenu` handler
 * then reads the clipboard, gathers entries into groups, drops those not offered and shows the
 * rest. The pressed target passes from the first handler to the second through a shared variable.
 * One abort signal ends the listeners and also stops a menu that is still waiting for the
 * clipboard.
 */
import zxFuns from '../../../shared/host/zx-funs';
import { getText } from '../../../shared/lang';
import { bus, mainAction } from '../../../shared/page';
import { getSelectionTxt } from '../../../shared/shared-utils';
import { type RightMenuItem, RightMenus } from '../../../shared/widgets/right-menus';
import { type ClipboardInfo, getClipboardInfos } from '../files';
import type { MessageEditorApi } from './api';
import type { EditorCore } from './core';
import { isPicture } from './nodes';

/** An entry that isn't offered now is left out. */
type Entry = RightMenuItem & { isOffered: boolean };

const word = (key: string, fallback: string): string =>
  getText(`messageEditor.menu.${key}`, fallback);

const done = (editor: MessageEditorApi): Entry[] => [
  { title: word('undo', '撤销'), onClick: editor.undo, isOffered: editor.hasUndo() },
  { title: word('redo', '重做'), onClick: editor.redo, isOffered: editor.hasRedo() },
];

function clipboard(editor: MessageEditorApi, copy: () => void, info: ClipboardInfo): Entry[] {
  const { files, html, text = '' } = info;
  const hasSelection = editor.hasSelection();
  // Text alone gets just the ordinary paste entry. With html and text together both paste entries
  // appear, and files without text again leave only the ordinary one.
  const hasMore = Boolean(files?.length || html);
  return [
    { title: word('cut', '剪切'), onClick: editor.cut, isOffered: hasSelection },
    { title: word('copy', '复制'), onClick: copy, isOffered: hasSelection },
    {
      title: word('paste', '粘贴'),
      onClick: () => editor.pasteFilesOrHtmlOrText(info),
      isOffered: hasMore || text !== '',
    },
    {
      title: word('pasteText', '粘贴为文本'),
      onClick: () => editor.insertText(text),
      isOffered: hasMore && text !== '',
    },
  ];
}

/** The system's own emoji. */
const systemEmoji = (isSupported: boolean): RightMenuItem => ({
  title: word('emoji', '表情与符号'),
  disable: !isSupported,
  onClick: () => void zxFuns.showEmojiPanel(),
});

function openPreview(area: HTMLElement, clicked: HTMLImageElement): void {
  const pictures = [...area.querySelectorAll<HTMLImageElement>('img.item-pic')];
  // Missing, zero or non-numeric values are falsy after `Number`, so the natural size takes their
  // place.
  const { width, height } = clicked.dataset;
  // `fid` is the picture's index in document order. The start picture is found by address, so of
  // two pictures with the same `src` the first one's index is used.
  bus()?.emit('openPicPreview', {
    imgs: pictures.map(({ src }, fid) => ({ fid, originUrl: src })),
    defFid: pictures.findIndex(({ src }) => src === clicked.src),
    width: Number(width) || clicked.naturalWidth,
    height: Number(height) || clicked.naturalHeight,
  });
}

/** What the right mouse button offers in the editor, and a double click on a picture. */
export function followMouse(
  { area, caret }: EditorCore,
  editor: MessageEditorApi,
  copyPicture: (address: string) => Promise<void>,
): () => void {
  const outer = area.parentElement ?? area;
  const stop = new AbortController();
  const options = { signal: stop.signal };
  let pressed: EventTarget | null = null;
  // Stays false until the desktop host has answered, so a menu opened before that shows the emoji
  // entry disabled.
  let hasSystemEmoji = false;
  if (zxFuns.isDesktop) {
    void zxFuns.isEmojiPanelSupported().then((isSupported) => {
      hasSystemEmoji = isSupported === true;
    });
  }
  const mark = (isOpen: boolean) => outer.classList.toggle('on-context-menu', isOpen);

  async function openMenu({ clientX: left, clientY: top }: MouseEvent): Promise<void> {
    // `pressed` is cleared after each use: a menu opened without a right mousedown must not act on
    // the picture of an earlier one.
    const picture = pressed instanceof HTMLImageElement && isPicture(pressed) ? pressed : null;
    pressed = null;
    // Cut and delete work on the selection, so a picture pressed while nothing is selected has to
    // become the selection first.
    if (picture && !editor.hasSelection()) caret.selectNode(picture);
    const copy = picture ? () => void copyPicture(picture.src) : editor.copy;
    const info = await getClipboardInfos();
    // The editor may have ended during the clipboard read; its menu must not open then.
    if (stop.signal.aborted) return;
    const hasSelection = editor.hasSelection();
    const selectAll = { title: word('selectAll', '全选'), onClick: editor.selectAll };
    const remove = { title: word('delete', '删除'), onClick: editor.delete };
    const own: Entry[][] = [
      done(editor),
      clipboard(editor, copy, info),
      [{ ...selectAll, isOffered: !editor.isEmpty() }],
      [{ ...remove, isOffered: hasSelection }],
    ];
    const search = hasSelection ? mainAction()?.mainInfo.getSearchMenus(getSelectionTxt()) : [];
    const groups: RightMenuItem[][] = [
      ...own.map((group) => group.flatMap(({ isOffered, ...entry }) => (isOffered ? [entry] : []))),
      search ?? [],
      zxFuns.isDesktop ? [systemEmoji(hasSystemEmoji)] : [],
    ];
    const list = groups.filter((group) => group.length > 0);
    // No menu means no `onHide`, so the mark set on mousedown has to be taken off here. On the
    // desktop the emoji group keeps the list from being empty.
    if (list.length === 0) return void mark(false);
    RightMenus.show({
      left,
      top,
      list,
      className: 'right-menus-msg-ipt',
      onHide: () => mark(false),
      onContainerMouseDown: (event) => event.stopPropagation(),
    });
    // Marked after `show`, so the class ends up set even if opening this menu runs the `onHide` of
    // an earlier one.
    mark(true);
  }

  outer.addEventListener(
    'mousedown',
    (event) => {
      if (event.button !== 2) return;
      // Keeps the selection.
      event.preventDefault();
      pressed = event.target;
      mark(true);
    },
    options,
  );
  outer.addEventListener(
    'contextmenu',
    (event) => {
      event.preventDefault();
      void openMenu(event);
    },
    options,
  );
  area.addEventListener(
    'dblclick',
    ({ target }) => {
      if (target instanceof HTMLImageElement && isPicture(target)) openPreview(area, target);
    },
    options,
  );
  return () => stop.abort();
}
