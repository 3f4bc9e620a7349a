import { observable, runInAction } from 'mobx';
import type { RichValue, Written } from './api';
import { continues, leftOver } from './left-over';

/** The edits on their way, each by its conversation. Their editors may close and open again meanwhile. */
const saving = observable.map<string, RichValue>({}, { deep: false });

export const isSavingEdit = (sessionId: string): boolean => saving.has(sessionId);

/** Nothing is sent from the conversation until the edit has ended one way or the other. */
export async function whileSaving(
  sessionId: string,
  sent: RichValue,
  save: () => Promise<void>,
): Promise<void> {
  runInAction(() => saving.set(sessionId, sent));
  try {
    await save();
  } finally {
    runInAction(() => saving.delete(sessionId));
  }
}

/** What has come behind the edit that is on its way: the next message. */
export function writtenSince(sessionId: string, held: RichValue): Written | undefined {
  const sent = saving.get(sessionId);
  const isThat = sent !== undefined && sent.modifyInfo?.id === held.modifyInfo?.id;
  return isThat && continues(held, sent) ? leftOver(held, sent) : undefined;
}
