import { when } from 'mobx';
import { list, number, record, text } from '../../../shared/values/read';
import { store } from '../../store';
import type { Draft } from '../../store/sessions/drafts';
import type { MessageEditorApi, ModifyInfo, RichItem, RichValue, Written } from './api';
import { pictureItem } from './wire';

const READING_MS = 1000;
const NOTHING: Draft = { txt: '', msgs: [] };

/** The conversation's editor if it is open. While it reads its draft, it would take nothing. */
async function editorOf(sessionId: string): Promise<MessageEditorApi | undefined> {
  for (;;) {
    const editor = window._msgInputCom;
    if (editor?.sessionId !== sessionId) return undefined;
    if (!editor.state.draftReading) return editor;
    // An editor that is closed while reading never finishes, hence the timeout.
    await when(() => !editor.state.draftReading, { timeout: READING_MS }).catch(() => {});
  }
}

function writtenIn({ txt, msgs, at, quote = null }: Draft): Written {
  return {
    txt,
    quote,
    at: list(at).map((person) => {
      const { uid, name } = record(person);
      return { uid: text(uid) ?? '', name: text(name) ?? '' };
    }),
    msgs: msgs.map(
      (item): RichItem =>
        item.key === 'img' ? pictureItem(item) : { key: 'txt', val: item.val ?? '' },
    ),
  };
}

/** In a draft of an earlier version, the next message may stand behind an edit that was `sent`: all of it is new then. */
function modifyInfoOf(value: unknown): ModifyInfo | null {
  const { id, order, r, u, replaces, sent } = record(value);
  const known = text(id);
  if (!known || sent) return null;
  const versions = replaces ? { replaces: list(replaces).map(number) } : {};
  return { id: known, order: text(order), r: record(r), u: record(u), ...versions };
}

/** What was written there last. The store knows only what it needs itself of a draft. */
export async function draftOf(sessionId: string): Promise<RichValue> {
  const { aside, modifyInfo, isKept, ...draft } = await store.action.session.readDraft(sessionId);
  // The words of an edit that lie with its message are there for whoever comes back.
  if (isKept) return { ...writtenIn(aside ?? NOTHING), modifyInfo: null };
  return {
    ...writtenIn(draft),
    modifyInfo: modifyInfoOf(modifyInfo),
    aside: aside ? writtenIn(aside) : null,
  };
}

interface Change<Result> {
  inEditor(editor: MessageEditorApi): Result;
  /** Answers undefined if nothing is left of the draft. */
  inDraft(draft: RichValue): RichValue | undefined;
}

/** Changes what is being written in a conversation, whether the user is there or not. */
export async function changeWritten<Result>(
  sessionId: string,
  { inEditor, inDraft }: Change<Result>,
): Promise<Result | undefined> {
  for (;;) {
    const editor = await editorOf(sessionId);
    if (editor) return inEditor(editor);
    const draft = await draftOf(sessionId);
    // If the user has opened the conversation meanwhile, its editor has read the old draft.
    if (window._msgInputCom?.sessionId === sessionId) continue;
    store.action.session.updateDrafts(sessionId, inDraft(draft));
    return undefined;
  }
}
