import ondrel from 'ondrel';
import { store } from '../../store';
import { getPasteDataByEvt } from '../files';
import type { MessageEditorApi, RichValue } from './api';
import type { EditorCore } from './core';
import { readHtml } from './html';

declare global {
  interface Window {
    /** Reads HTML in the open editor's terms; false if nothing in it is usable. */
    getRichValByHtml?: (html: string) => Pick<RichValue, 'txt' | 'at' | 'msgs'> | false;
  }
}

type Pasting = Pick<MessageEditorApi, 'insertHTML' | 'pasteByEvt' | 'pasteFilesOrHtmlOrText'>;

/** Spreadsheets and word processors add a picture of what was copied, which nobody wants to have. */
function isPictureOfText(data: DataTransfer): boolean {
  const [only, ...others] = data.files;
  const isNameless = only?.name === 'image.png' && others.length === 0;
  return isNameless && data.getData('text/html') !== '' && data.getData('text/plain').trim() !== '';
}

/** Another field takes what is pasted into it, and a dialog hides the editor. */
function isForOthers(focused: Element | null, area: HTMLElement): boolean {
  if (!focused || focused === document.body || focused === area) return false;
  return focused.matches('input, textarea, [contenteditable]') || !focused.closest('#app-main');
}

export function pasting(
  core: EditorCore,
  { insertRichValue, insertText }: Pick<MessageEditorApi, 'insertRichValue' | 'insertText'>,
): Pasting {
  const { sessionId, pictures, area } = core;

  const isOwn = (sid: string | undefined): boolean =>
    sid === sessionId &&
    store.state.session.sessionInfo.get(sessionId)?.type === ondrel.CONVERSATION_TYPE_GROUP;
  const read = (html: string) => readHtml(html, { isOwn, toItem: pictures.toItem });
  window.getRichValByHtml = (html) => read(html) ?? false;

  function insertHTML(html: string, text = ''): boolean {
    const content = read(html);
    if (!content) return false;
    const { msgs, at } = content;
    const isText = msgs.length === 0 || (msgs.length === 1 && msgs[0]?.key === 'txt');
    // The program that it comes from knows best how it reads as a text.
    return insertRichValue({ at, msgs: isText && text ? [{ key: 'txt', val: text }] : msgs });
  }

  function pasteFilesOrHtmlOrText({
    files,
    html,
    text,
  }: Parameters<Pasting['pasteFilesOrHtmlOrText']>[0]) {
    if (files?.length) return core.owner().sendFiles?.(files);
    if (html && insertHTML(html, text)) return;
    if (text) insertText(text);
  }

  return {
    insertHTML,
    pasteFilesOrHtmlOrText,

    pasteByEvt(event) {
      const { clipboardData: data } = event;
      if (!data || isForOthers(document.activeElement, area)) return;
      event.preventDefault();
      if (data.files.length > 0 && !isPictureOfText(data)) {
        void getPasteDataByEvt(event).then(pasteFilesOrHtmlOrText);
        return;
      }
      pasteFilesOrHtmlOrText({ html: data.getData('text/html'), text: data.getData('text/plain') });
    },
  };
}
