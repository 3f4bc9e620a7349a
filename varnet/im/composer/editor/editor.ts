/*
 * Assembles one editor from its parts, publishes it as `window._msgInputCom` and returns the
 * function that takes it down. The parts share the core: some contribute methods to the editor's
 * API, others listen to events on the area. The draft arrives asynchronously, and while
 * `state.draftReading` is set, focusing and commands do nothing. Once it is there, the area
 * becomes editable, the draft is shown and the first history step is recorded.
 */
import { front } from 'component-kit/front';
import type { EditCommand, MessageEditorApi, MessageEditorProps, RichValue } from './api';
import { afterwards } from './aside';
import { followMouse } from './context-menu';
import { followCopying } from './copying';
import { editorCore } from './core';
import { followDragging } from './dragging';
import { inserting } from './inserting';
import { followKeys } from './keys';
import { mentioning } from './mentions';
import { draftOf } from './of-session';
import { pasting } from './pasting';
import { quoting } from './quoting';
import type { EditorState } from './state';
import { toNodes } from './to-nodes';
import { followTyping } from './typing';

/** Makes an element the editor of a conversation, and shows its draft. Answers how to end it. */
export function startEditor(
  area: HTMLElement,
  state: EditorState,
  owner: () => MessageEditorProps,
): () => void {
  const core = editorCore(area, state, owner);
  const { caret, history, pictures, sessionId } = core;
  let isOpen = true;

  function unredo(step = -1): void {
    // At either end of the history `go` answers false, and neither the draft nor the owner needs
    // to hear of it.
    if (!history.go(step)) return;
    core.restored();
    core.showCaret();
  }
  const undo = (): void => unredo(-1);
  const redo = (): void => unredo(1);

  const insert = inserting(core);
  const mention = mentioning(core);
  // Quoting inserts mentions through `mention.insertAt`, so `mention` has to exist first.
  const quote = quoting(core, mention.insertAt);
  const paste = pasting(core, insert);
  const typing = followTyping(core, { undo, redo, insertText: insert.insertText });

  /** Unless the user has opened something above. */
  function focus(): void {
    if (!state.draftReading && front.isFree(area)) caret.focus();
  }

  function execCommand(name: EditCommand): void {
    if (state.draftReading) return;
    // The command acts on the document's current selection, which may have left the area, for
    // instance while a dialog had the focus.
    caret.focus();
    document.execCommand(name);
  }

  function show({ msgs, at }: Pick<RichValue, 'msgs' | 'at'>): void {
    const nodes = toNodes(msgs, { sessionId, at, toPicture: pictures.toNode });
    // The last line break in the area is never part of the text.
    area.replaceChildren(...nodes, document.createElement('br'));
  }

  /** In place of all that stands there; undoing doesn't bring that back. */
  function fillWith(value?: RichValue): void {
    typing.endTyping();
    const { msgs = [], at = [], quote = null, modifyInfo = null, aside = null } = value ?? {};
    owner().onModifyInfoChange?.(modifyInfo);
    state.set({ quote, modifyInfo, aside });
    history.clear();
    show({ msgs, at });
    caret.startAtEnd();
    // The history was just cleared, so this becomes step 0. Undoing needs a position above 0 and
    // therefore stops at the new content.
    core.changed();
  }

  const editor: MessageEditorApi = {
    sessionId,
    state,
    ...insert,
    ...mention,
    ...quote,
    ...paste,
    undo,
    redo,
    unredo,
    hasUndo: history.hasUndo,
    hasRedo: history.hasRedo,
    recordHistory: history.record,
    clearHistory: history.clear,
    insertNodes: core.insertNodes,
    execCommand,

    get richValue() {
      return core.read();
    },
    get inputting() {
      return typing.isTyping();
    },
    // A quote without any text already counts as content.
    isEmpty: () => !state.quote && !core.read().txt,
    focus,
    hasFocus: caret.hasFocus,
    hasSelection: caret.hasSelection,
    getRangePosition: caret.rect,

    empty(after) {
      // What was laid aside during an edit returns as the content, no longer tied to a message.
      // With nothing aside, `afterwards` gives undefined and the defaults in `fillWith` empty the
      // editor.
      fillWith(afterwards(core.read()));
      // Saved at once, so that a sent message doesn't come back after a crash.
      core.draft.saveNow();
      after?.();
    },

    copy: () => execCommand('copy'),
    cut: () => execCommand('cut'),
    delete: () => execCommand('delete'),
    selectAll: () => execCommand('selectAll'),
  };

  async function showDraft(): Promise<void> {
    const draft = await draftOf(sessionId);
    const { quote: quoted, modifyInfo, aside = null } = draft;
    // The editor may have been ended while the draft was being read; its owner and state are then
    // left alone.
    if (!isOpen) return;
    owner().onModifyInfoChange?.(modifyInfo);
    // `draftReading` has to be false before `focus` below, which otherwise returns without doing
    // anything.
    state.set({ quote: quoted, modifyInfo, aside, draftReading: false });
    area.contentEditable = 'plaintext-only';
    show(draft);
    focus();
    core.changed();
    core.showCaret();
  }
  const copying = followCopying(core);
  const stopMouse = followMouse(core, editor, copying.ctxMenuCopy);
  const stopDragging = followDragging(core, paste);
  const stopKeys = followKeys(area, focus);
  void showDraft();
  window._msgInputCom = editor;

  return () => {
    isOpen = false;
    // Another editor may have been started before this one ends, and its entry must stay.
    if (window._msgInputCom === editor) window._msgInputCom = null;
    typing.stop();
    copying.stop();
    stopMouse();
    stopDragging();
    stopKeys();
    caret.release();
    core.mentions.stop();
    // Closing can save once more, which reads the area and turns its pictures into items. So the
    // pictures are released only afterwards.
    core.draft.close();
    pictures.release();
  };
}
