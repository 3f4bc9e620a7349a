import { debounce, isEqual } from 'lodash-es';
import { store } from '../../store';
import type { RichValue } from './api';
import { afterwards } from './aside';

const SAVE_DELAY = 150;
/** A user who types without a pause has his text saved this often. */
const SAVE_AT_LATEST = 1000;

/** Keeps what stands in one editor as its conversation's draft. */
export function editorDraft(sessionId: string, read: () => RichValue) {
  const { addWriter, updateDrafts, updateLoaclDrafts } = store.action.session;
  /** The edit that was begun here last, as it stood here then. */
  let begun: RichValue | undefined;

  /** Whether these words lie with their message, too: they stay there unless the user changes them here. */
  const isKept = (held: RichValue): boolean =>
    store.state.message.edits.has(held.modifyInfo?.id ?? '') && isEqual(held, begun);

  function save(): void {
    const held = read();
    updateDrafts(sessionId, { ...held, isKept: isKept(held) });
  }
  const saveSoon = debounce(save, SAVE_DELAY, { maxWait: SAVE_AT_LATEST });
  const stopWriting = addWriter(() => void saveSoon.flush());

  function saveNow(): void {
    saveSoon.flush();
    updateLoaclDrafts.flush();
  }

  /** The last words are saved when the user goes to another conversation. */
  function leave(): void {
    saveSoon.flush();
    const held = begun && read();
    if (held && isKept(held)) updateDrafts(sessionId, afterwards(held));
  }

  function end(): void {
    leave();
    updateLoaclDrafts.flush();
  }
  addEventListener('pagehide', end);

  return {
    beginEdit(): void {
      begun = read();
    },
    saveSoon,
    saveNow,
    close(): void {
      removeEventListener('pagehide', end);
      stopWriting();
      leave();
    },
  };
}
