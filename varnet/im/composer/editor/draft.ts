import { debounce } from 'lodash-es';
import { list, record, text } from '../../../shared/read';
import { store } from '../../store';
import type { ModifyInfo, RichItem, RichValue } from './api';
import { pictureItem } from './wire';

const SAVE_DELAY = 150;
/** Who types without a pause has his words kept too. */
const SAVE_AT_LATEST = 1000;

function modifyInfoOf(value: unknown): ModifyInfo | null {
  const { id, order, r, u } = record(value);
  const known = text(id);
  return known ? { id: known, order: text(order), r: record(r), u: record(u) } : null;
}

/** Keeps what stands in one editor as its conversation's draft. */
export function editorDraft(sessionId: string, read: () => RichValue) {
  const { updateDrafts, updateLoaclDrafts, readDraft } = store.action.session;
  const saveSoon = debounce(() => updateDrafts(sessionId, read()), SAVE_DELAY, {
    maxWait: SAVE_AT_LATEST,
  });

  function saveNow(): void {
    saveSoon.flush();
    updateLoaclDrafts.flush();
  }
  addEventListener('pagehide', saveNow);

  return {
    /** The store knows only what it needs itself of a draft. */
    async load(): Promise<RichValue> {
      const { txt, msgs, at, quote = null, modifyInfo } = await readDraft(sessionId);
      return {
        ...{ txt, quote, modifyInfo: modifyInfoOf(modifyInfo) },
        at: list(at).map((person) => {
          const { uid, name } = record(person);
          return { uid: text(uid) ?? '', name: text(name) ?? '' };
        }),
        msgs: msgs.map(
          (item): RichItem =>
            item.key === 'img' ? pictureItem(item) : { key: 'txt', val: item.val ?? '' },
        ),
      };
    },
    saveSoon,
    saveNow,
    /** The last words are saved when the user goes to another conversation. */
    close(): void {
      removeEventListener('pagehide', saveNow);
      saveSoon.flush();
    },
  };
}
