import type { ShowDom } from 'component-kit';
import {
  type ConfirmAnswer,
  type ConfirmOptions,
  confirmDialog,
} from '../../../shared/widgets/dialogs';
import { ABOVE_MEETING } from '../../store/meetings/talk';

const asked = new Set<ShowDom>();

/** Asks or tells the user something about the meeting. There is no answer once its window is gone. */
export function askInMeeting(options: ConfirmOptions): Promise<ConfirmAnswer> {
  return new Promise((resolve) => {
    const dialog = confirmDialog({
      zIndex: ABOVE_MEETING,
      onEnter: resolve,
      onCancel: resolve,
      ...options,
    });
    asked.add(dialog);
    void dialog.removePromise?.promise.then(() => asked.delete(dialog));
  });
}

/**
 * Closes all questions when the meeting ends: they would cover the next one, and their answers
 * would count for it.
 */
export function withdrawQuestions(): void {
  for (const dialog of asked) dialog.remove();
}
