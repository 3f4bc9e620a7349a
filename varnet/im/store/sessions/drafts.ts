import { debounce } from 'lodash-es';
import { action, runInAction } from 'mobx';
import { getText } from '../../../shared/lang';
import { loginText } from '../../../shared/page';
import { getCurrTs } from '../../../shared/shared-utils';
import type { QuoteDraft } from '../../../shared/types';
import { isRealId } from '../ids';
import type { States } from '../states';
import { draftFiles } from './draft-files';
import { getDraftTimeBySid } from './format';
import type { DraftRecord } from './state';
import { storedDrafts } from './stored-drafts';

/** A part of what the user has written, as the editor holds it. */
interface DraftItem {
  key: string;
  val?: string;
  /** Of a picture. */
  file?: Blob;
  [field: string]: unknown;
}

export interface Draft {
  /** What the conversation's row shows. */
  txt: string;
  msgs: DraftItem[];
  quote?: QuoteDraft | null;
  /** What waits for the end of an edit. */
  aside?: Draft | null;
  [field: string]: unknown;
}

/** The editor has waited for a pause already. A crash costs no more than the last words. */
const WRITE_DELAY = 50;

const imagesOf = (draft: DraftRecord | undefined): string[] =>
  [...(draft?.msgs ?? []), ...(draft?.aside?.msgs ?? [])].flatMap(
    ({ imgDraftId }) => imgDraftId ?? [],
  );

/** What the user has written and not sent, for each conversation. */
export function drafts({ session: state }: Pick<States, 'session'>) {
  const files = draftFiles();
  /** Editors, which hold the last words until the user pauses. */
  const writers = new Set<() => void>();
  let owner = '';
  let recovered = Promise.resolve();

  const save = (): void => {
    if (owner) storedDrafts.save(owner, Object.fromEntries(state.drafts));
  };
  const updateLoaclDrafts = debounce(save, WRITE_DELAY, { maxWait: WRITE_DELAY });
  // The last words must be saved before the window closes.
  globalThis.addEventListener?.('pagehide', () => {
    updateLoaclDrafts.flush();
    if (owner) storedDrafts.close(owner);
  });

  async function recover(uid: string): Promise<void> {
    const found = uid && (await storedDrafts.afterCrash(uid));
    if (found && uid === owner) runInAction(() => state.drafts.replace(found));
  }

  const load = action((): void => {
    updateLoaclDrafts.flush();
    owner = loginText('uid');
    state.drafts.replace(storedDrafts.load());
    recovered = recover(owner);
  });

  /** With its pictures by their names. */
  const kept = (draft: Draft, id: string) => ({
    ...draft,
    quote: draft.quote ?? null,
    msgs: draft.msgs.map(({ file, ...item }) =>
      file ? { ...item, imgDraftId: files.getDraftFidByFile(file, id) } : item,
    ),
  });

  const updateDrafts = action('更新草稿', (id: string, draft: Draft | null = null): void => {
    const known = state.drafts.get(id);
    if (!draft || (draft.msgs.length === 0 && !draft.quote && !draft.aside)) {
      state.drafts.delete(id);
    } else {
      const ts = known && known.txt === draft.txt ? known.ts : getCurrTs();
      const { aside } = draft;
      state.drafts.set(id, { ...kept(draft, id), aside: aside ? kept(aside, id) : null, ts });
    }
    files.keepOnly(id, imagesOf(state.drafts.get(id)));
    updateLoaclDrafts();
  });

  const getDraftBase = (id: string): DraftRecord | undefined => {
    const draft = state.drafts.get(id);
    return draft && { ...draft };
  };

  function withFile(id: string, { imgDraftId, ...item }: DraftRecord['msgs'][number]): DraftItem {
    if (!imgDraftId) return item;
    const file = files.getFileByDraftfId(imgDraftId, id);
    return file
      ? { ...item, file }
      : { key: 'txt', val: `[${getText('sessionPage.message.img', '图片')}]` };
  }

  function getDraftBySid(id: string): Draft {
    const draft = { at: [], quote: null, txt: '', msgs: [], ...state.drafts.get(id) };
    const { txt, msgs, aside } = draft;
    const withFiles = (items: typeof msgs) => items.map((item) => withFile(id, item));
    return {
      ...draft,
      msgs: msgs.length === 0 && txt ? [{ key: 'txt', val: txt }] : withFiles(msgs),
      aside: aside ? { ...aside, msgs: withFiles(aside.msgs) } : null,
    };
  }

  const current = (): string => state.current ?? '';

  /** With its pictures. */
  async function readDraft(id: string): Promise<Draft> {
    await recovered;
    await files.load(id, imagesOf(state.drafts.get(id)));
    return getDraftBySid(id);
  }

  return {
    load,
    /** Adds an editor, whose `save` stores what was just typed. Answers how to remove it. */
    addWriter(save: () => void): () => void {
      writers.add(save);
      return () => void writers.delete(save);
    },
    /** Saves what the editors still hold, so that the drafts are complete. */
    takeLastWords(): void {
      for (const save of writers) save();
    },
    updateDrafts,
    updateLoaclDrafts,
    getDraftTimeBySid: (id: string, time?: number | string) => getDraftTimeBySid(state, id, time),
    getDraftBase,
    getDraftBySid,

    readDraft,
    getCurrDraft: (): Promise<Draft> => readDraft(current()),

    setCurrDraft(draft: Draft | null): void {
      if (isRealId(state.current)) updateDrafts(state.current, draft);
    },
    getDraftFidByFile: (file: Blob, id = current()) => files.getDraftFidByFile(file, id),
    getFileByDraftfId: (fileId: string, id = current()) => files.getFileByDraftfId(fileId, id),
  };
}

export type Drafts = ReturnType<typeof drafts>;
