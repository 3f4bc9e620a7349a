import { loginText } from '../../../shared/page';
import { list, type Rec, record, text } from '../../../shared/read';
import { local } from '../../../shared/storage';
import type { DraftRecord } from './state';

type Drafts = Record<string, DraftRecord>;

const DRAFTS = 'drafts';
const OWNER = 'draftsUid';

const asideKey = (uid: string): string => `drafts_${uid}`;

const hasContent = (draft: Rec): boolean =>
  list(draft.msgs).every((item) => text(record(item).key)) && text(draft.txt) !== undefined;

/** All were written by this store; what is damaged is left out. */
const readDrafts = (stored: unknown): Drafts =>
  Object.fromEntries(
    Object.entries(record(stored)).filter(([, draft]) => hasContent(record(draft))),
  ) as Drafts;

/**
 * The drafts of whoever is logged in. Those of others who use this client lie aside meanwhile: nobody
 * else may see or send them, and they are there again when their writer comes back.
 */
export const storedDrafts = {
  load(): Drafts {
    const uid = loginText('uid');
    if (!uid) return {};
    const owner = text(local.get(OWNER)) ?? '';
    if (owner !== uid) {
      const others = local.get(DRAFTS);
      if (others) local.set(asideKey(owner), others);
      local.set(DRAFTS, local.get(asideKey(uid)) ?? {});
      local.remove(asideKey(uid));
      local.set(OWNER, uid);
    }
    return readDrafts(local.get(DRAFTS));
  },

  save(owner: string, drafts: Drafts): void {
    const isLoaded = text(local.get(OWNER)) === owner;
    local.set(isLoaded ? DRAFTS : asideKey(owner), drafts);
  },
};
