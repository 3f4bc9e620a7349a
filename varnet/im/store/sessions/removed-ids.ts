import { loginText } from '../../../shared/page';
import { local } from '../../../shared/page/storage';
import { list, text } from '../../../shared/values/read';

const IDS = 'rmSids';
const OWNER = 'rmSidsUid';

/**
 * Conversations that the user has removed while their copy may still be on the disk: it must not bring
 * them back. Another user of this client may well have the same conversations.
 */
export const removedIds = {
  get(): string[] {
    const isOwn = local.get(OWNER) === loginText('uid');
    return isOwn ? list(local.get(IDS)).flatMap((id) => text(id) ?? []) : [];
  },
  set(ids: readonly string[]): void {
    local.set(OWNER, loginText('uid'));
    local.set(IDS, ids.length > 0 ? ids : null);
  },
  add(id: string): void {
    const ids = removedIds.get();
    if (!ids.includes(id)) removedIds.set([...ids, id]);
  },
  /** Drops the ids of conversations that are back, so that their stored copy counts again. */
  drop(back: Pick<ReadonlySet<string>, 'has'>): void {
    const ids = removedIds.get();
    const rest = ids.filter((id) => !back.has(id));
    if (rest.length < ids.length) removedIds.set(rest);
  },
};
