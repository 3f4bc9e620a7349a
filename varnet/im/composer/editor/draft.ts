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
  const saveSoon = debounce(() => updateDrafts(sessionId, read()), SAVE_DELAY, {
    maxWait: SAVE_AT_LATEST,
  });
  /** The edit that was begun here last, as it stood here then. */
  let begun: RichValue | undefined;

  const stopWriting = addWriter(() => void saveSoon.flush());

  function saveNow(): void {
    saveSoon.flush();
    updateLoaclDrafts.flush();
  }

  /** Saves the last words. Those that lie with their message, too, stay there unless the user has changed them here. */
  function leave(): void {
    const held = begun && read();
    const isKept = store.state.message.edits.has(held?.modifyInfo?.id ?? '');
    if (held && isKept && isEqual(held, begun)) {
      saveSoon.cancel();
      updateDrafts(sessionId, afterwards(held));
    } else saveSoon.flush();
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
    /** The user goes to another conversation. */
    close(): void {
      removeEventListener('pagehide', end);
      stopWriting();
      leave();
    },
  };
}
