import { debounce } from 'lodash-es';
import { store } from '../../store';
import type { RichValue } from './api';

const SAVE_DELAY = 150;
/** A user who types without a pause has his text saved this often. */
const SAVE_AT_LATEST = 1000;

/** Keeps what stands in one editor as its conversation's draft. */
export function editorDraft(sessionId: string, read: () => RichValue) {
  const { addWriter, updateDrafts, updateLoaclDrafts } = store.action.session;
  const saveSoon = debounce(() => updateDrafts(sessionId, read()), SAVE_DELAY, {
    maxWait: SAVE_AT_LATEST,
  });

  const stopWriting = addWriter(() => void saveSoon.flush());

  function saveNow(): void {
    saveSoon.flush();
    updateLoaclDrafts.flush();
  }
  addEventListener('pagehide', saveNow);

  return {
    saveSoon,
    saveNow,
    /** The last words are saved when the user goes to another conversation. */
    close(): void {
      removeEventListener('pagehide', saveNow);
      stopWriting();
      saveSoon.flush();
    },
  };
}
