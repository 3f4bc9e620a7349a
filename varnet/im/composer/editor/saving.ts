import { observable, runInAction } from 'mobx';
import type { RichValue, Written } from './api';
import { continues, hasNextLine, leftOver } from './left-over';

/** How long an edit blocks the send box. Most are saved by then, and nobody has to wait longer. */
const COVERED_MS = 1000;

/** The edits on their way, each by its message. Their editors may close and open again meanwhile. */
const saving = new Map<string, RichValue>();

/** By conversation, the edit that its user still waits for. */
const awaited = observable.map<string, RichValue>({}, { deep: false });

export const isSavingEdit = (sessionId: string): boolean => awaited.has(sessionId);

/** Whether any edit of this message is being saved. */
export const isBeingEdited = (id: string): boolean => saving.has(id);

/** Whether exactly this edit is being saved, even if it doesn't block the send box any more. */
export function isOnItsWay(held: RichValue): boolean {
  const { id = '', sent } = held.modifyInfo ?? {};
  const onItsWay = sent && saving.get(id);
  return onItsWay !== undefined && continues(held, onItsWay);
}

/**
 * What was typed behind a confirmed edit: the next message. When the edit has failed, whatever the user adds to its
 * last line corrects it.
 */
export function writtenSince(held: RichValue): Written | undefined {
  const sent = held.modifyInfo?.sent;
  if (!sent || !continues(held, sent)) return undefined;
  return isOnItsWay(held) || hasNextLine(held, sent) ? leftOver(held, sent) : undefined;
}

/** At first nothing is sent from the conversation until the edit has ended one way or the other. */
export async function whileSaving(
  sessionId: string,
  sent: RichValue,
  save: () => Promise<void>,
): Promise<void> {
  const id = sent.modifyInfo?.id ?? '';
  const goOn = () =>
    runInAction(() => awaited.get(sessionId) === sent && awaited.delete(sessionId));
  saving.set(id, sent);
  runInAction(() => awaited.set(sessionId, sent));
  const timer = setTimeout(goOn, COVERED_MS);
  try {
    await save();
  } finally {
    clearTimeout(timer);
    goOn();
    if (saving.get(id) === sent) saving.delete(id);
  }
}
