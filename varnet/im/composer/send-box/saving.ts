import { observable, runInAction } from 'mobx';

/** The conversations with an edit on its way. Their editors may close and open again meanwhile. */
const saving = observable.set<string>();

export const isSavingEdit = (sessionId: string): boolean => saving.has(sessionId);

/** Nothing is written in the conversation, or sent from it, until the edit has ended one way or the other. */
export async function whileSaving<Result>(
  sessionId: string,
  save: () => Promise<Result>,
): Promise<Result> {
  runInAction(() => saving.add(sessionId));
  try {
    return await save();
  } finally {
    runInAction(() => saving.delete(sessionId));
  }
}
