/*
 * Joins one editing area to its caret, history, pictures, mentions and draft, and gives changes a
 * common route. An insertion replaces the selection, tidies the nodes and scrolls, then passes
 * through `changed`, which notifies the other parts before recording a history step. Undoing takes
 * the shorter way through `restored` and so adds no step. `read` builds the current value from the
 * nodes and the state, and the draft saves from it.
 */
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { toast } from '../../../shared/widgets/toast';
import { store } from '../../store';
import type { ChangeKind, MessageEditorProps, RichValue } from './api';
import { type AreaCaret, areaCaret } from './caret';
import { editorDraft } from './draft';
import { type EditHistory, editHistory, type Run } from './history';
import { mentionWatch } from './mention-watch';
import { type EditorPictures, editorPictures } from './pictures';
import type { EditorState } from './state';
import { tidy } from './tidy';
import { toContent } from './to-value';

/** What all parts of one editor work with. */
export interface EditorCore {
  readonly area: HTMLElement;
  readonly sessionId: string;
  readonly state: EditorState;
  readonly caret: AreaCaret;
  readonly history: EditHistory;
  readonly pictures: EditorPictures;
  readonly mentions: ReturnType<typeof mentionWatch>;
  readonly draft: ReturnType<typeof editorDraft>;
  owner(): MessageEditorProps;
  read(): RichValue;
  /** After everything that has changed the text or the quote. `run` joins typed letters to one step. */
  changed(kind?: ChangeKind, run?: Run): void;
  /** After undoing, which is no new step. */
  restored(): void;
  insertNodes(nodes: readonly Node[], record?: boolean, kind?: ChangeKind): void;
  /** Brings the caret into view. After keys, the browser does. */
  showCaret(): void;
}

const LINE = 18;

/** In the middle, if it wasn't there. */
function scrollTo(area: HTMLElement, caret: DOMRect): void {
  const { scrollTop, clientHeight } = area;
  // Turned from a window coordinate into one within the scrolled content, to be comparable with
  // `scrollTop`.
  const bottom = caret.bottom - area.getBoundingClientRect().top + scrollTop;
  const isSeen = bottom >= scrollTop && bottom <= scrollTop + clientHeight;
  // With a height of 100 and the caret's bottom at 300, this scrolls to 300 - 59 = 241, which
  // leaves that bottom 59 below the area's upper edge.
  if (!isSeen) area.scrollTop = bottom - (clientHeight + LINE) / 2;
}

export function editorCore(
  area: HTMLElement,
  state: EditorState,
  owner: () => MessageEditorProps,
): EditorCore {
  const { sessionId } = owner();
  const caret = areaCaret(area);
  const pictures = editorPictures(sessionId);
  const history = editHistory(area, caret, state);
  const mentions = mentionWatch(area, (mention) => owner().onRemoveAt?.(mention));

  function read(): RichValue {
    const { quote, modifyInfo, aside } = state;
    const { txt, at, msgs } = toContent(area.childNodes, pictures.toItem);
    const isGroup =
      store.state.session.sessionInfo.get(sessionId)?.type === ondrel.CONVERSATION_TYPE_GROUP;
    return { txt, msgs, at: isGroup ? at : [], quote, modifyInfo, aside };
  }
  const draft = editorDraft(sessionId, read);

  function restored(kind?: ChangeKind): void {
    caret.keep(() => tidy(area));
    mentions.check();
    draft.saveSoon();
    owner().onChange?.(kind);
  }

  function changed(kind?: ChangeKind, run?: Run): void {
    restored(kind);
    // Recorded last, so that the step holds the tidied nodes. If neither html nor quote differs
    // from the current step, nothing is added.
    history.record(run);
  }

  function showCaret(): void {
    const rect = caret.rect();
    if (rect) scrollTo(area, rect);
  }

  function insertNodes(nodes: readonly Node[], record = true, kind?: ChangeKind): void {
    // Showing the draft replaces all nodes, so anything inserted before that would be lost.
    if (state.draftReading) return;
    caret.focus();
    const range = caret.range();
    if (!range) {
      const content = getText('messageEditor.noCaret', '请先点击消息输入框，再进行粘贴。');
      toast.error({ content, duration: 3 });
      return;
    }
    // Must come before the deletion: it notes the caret's place, to which undoing returns. An
    // empty `nodes` is allowed and merely deletes the selection.
    history.begin();
    range.deleteContents();
    const last = nodes.at(-1);
    const fragment = document.createDocumentFragment();
    fragment.append(...nodes);
    range.insertNode(fragment);
    if (last instanceof Text) caret.put(last, last.length);
    else if (last) caret.putAfter(last);
    // Tidied here too, because the caret is measured next and `changed` may not follow. With
    // `record` false, the caller has to see to the draft, the history and the owner.
    caret.keep(() => tidy(area));
    showCaret();
    if (record) changed(kind);
  }

  return {
    area,
    sessionId,
    state,
    caret,
    history,
    pictures,
    mentions,
    draft,
    owner,
    read,
    changed,
    restored,
    insertNodes,
    showCaret,
  };
}
