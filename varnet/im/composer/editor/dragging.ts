import type { MessageEditorApi } from './api';
import type { EditorCore } from './core';

type Paste = Pick<MessageEditorApi, 'pasteFilesOrHtmlOrText'>;

/** The place in the text under the pointer. */
function placeAt({ clientX, clientY }: DragEvent, area: HTMLElement): Range | null {
  const range = document.caretRangeFromPoint(clientX, clientY);
  return range && area.contains(range.startContainer) ? range : null;
}

/** Moves text, pictures and mentions by the mouse, and takes text from elsewhere. Files are the footer's. */
export function followDragging(core: EditorCore, { pasteFilesOrHtmlOrText }: Paste): () => void {
  const { area, caret, history } = core;
  const stop = new AbortController();
  const options = { signal: stop.signal };
  let dragged: Range | null = null;

  /** A picture can be dragged without being selected. */
  function takeUp({ target, dataTransfer }: DragEvent): void {
    const selected = caret.range();
    dragged = selected && !selected.collapsed ? selected.cloneRange() : null;
    if (!(target instanceof HTMLImageElement) || dragged?.intersectsNode(target)) return;
    dragged = document.createRange();
    dragged.selectNode(target);
    // The browser offers it as a file, which the page would take for one to be sent.
    dataTransfer?.clearData();
    dataTransfer?.setData('text/plain', target.alt);
  }

  function move(range: Range, place: Range, copies: boolean): void {
    const { startContainer, startOffset } = place;
    if (range.isPointInRange(startContainer, startOffset)) return;
    history.begin();
    const moved = [...range.cloneContents().childNodes];
    // `place` follows the deletion, since ranges do.
    if (!copies) range.deleteContents();
    caret.put(place.startContainer, place.startOffset);
    core.insertNodes(moved);
  }

  function drop(event: DragEvent): void {
    const { dataTransfer: data } = event;
    const place = placeAt(event, area);
    if (!data || (!dragged && data.types.includes('Files'))) return;
    event.preventDefault();
    event.stopPropagation();
    if (!place) return;
    if (dragged) {
      move(dragged, place, event.ctrlKey || event.altKey);
      // A moved picture has left the page, and gets no `dragend`.
      dragged = null;
      return;
    }
    caret.put(place.startContainer, place.startOffset);
    pasteFilesOrHtmlOrText({ html: data.getData('text/html'), text: data.getData('text/plain') });
  }

  /**
   * Keeps text away from the page's listener, which accepts files anywhere: the browser then shows
   * where the text would go.
   */
  function showPlace(event: DragEvent): void {
    if (dragged || !event.dataTransfer?.types.includes('Files')) event.stopPropagation();
  }

  area.addEventListener('dragstart', takeUp, options);
  area.addEventListener('dragover', showPlace, options);
  area.addEventListener('drop', drop, options);
  area.addEventListener('dragend', () => (dragged = null), options);
  return () => stop.abort();
}
