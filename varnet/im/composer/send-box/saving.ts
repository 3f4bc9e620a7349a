import { observable, runInAction } from 'mobx';

/** The conversations with an edit on its way. Their editors may close and open again meanwhile. */
const saving = observable.set<string>();

export const isSavingEdit = (sessionId: string): boolean => saving.has(sessionId);

/** Nothing is sent from the conversation until the edit has ended one way or the other. */
export async function whileSaving(sessionId: string, save: () => Promise<void>): Promise<void> {
  runInAction(() => saving.add(sessionId));
  try {
    await save();
  } finally {
    runInAction(() => saving.delete(sessionId));
  }
}
