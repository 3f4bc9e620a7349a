import { action } from 'mobx';
import { loginText } from '../../../shared/page';
import { pageDatabase } from '../../../shared/page-db';
import { record } from '../../../shared/values/read';
import type { States } from '../states';

/** Milliseconds of the deletion by message id. */
type DeletedIds = Record<string, number>;

interface Known {
  uid: string;
  ids: DeletedIds;
  /** Settles when the ids on the disk were read; answers whether that worked. */
  isRead: Promise<boolean>;
}

const keyOf = (uid: string): string => `del_msg_ids_${uid}`;

/**
 * The messages that the user has deleted on this computer alone. They stay hidden after a logout, and
 * whatever the user wants of offline data.
 */
export function deletedMessages({ message: state }: Pick<States, 'message'>) {
  let known: Known | undefined;

  const mergeDelMsgIds = action((ids: DeletedIds): void => {
    state.delMsgIds.merge(ids);
  });

  async function read(owner: Known): Promise<boolean> {
    const answer = await pageDatabase().getAnyStore<DeletedIds>(keyOf(owner.uid));
    if (!('result' in answer)) return false;
    const stored = record(answer.result?.data) as DeletedIds;
    owner.ids = { ...stored, ...owner.ids };
    if (loginText('uid') === owner.uid) mergeDelMsgIds(stored);
    return true;
  }

  function ofUser(uid: string): Known {
    if (known?.uid === uid) return known;
    const owner: Known = { uid, ids: {}, isRead: Promise.resolve(false) };
    owner.isRead = read(owner);
    known = owner;
    return owner;
  }

  return {
    mergeDelMsgIds,

    async readDelMsgIdsData(): Promise<void> {
      const uid = loginText('uid');
      if (!uid) return;
      mergeDelMsgIds(ofUser(uid).ids);
      await ofUser(uid).isRead;
    },

    /** Waits for the stored ids: writing without them would bring back the messages deleted earlier. */
    async addDelMsgIdsData(ids: DeletedIds): Promise<void> {
      const uid = loginText('uid');
      if (!uid) return;
      mergeDelMsgIds(ids);
      const owner = ofUser(uid);
      Object.assign(owner.ids, ids);
      if (!(await owner.isRead)) owner.isRead = read(owner);
      if (await owner.isRead) await pageDatabase().setAnyStore(keyOf(uid), { ...owner.ids });
    },
  };
}
