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

/** An answer that comes later would be taken for the next meeting, and covers who calls to it. */
export function withdrawQuestions(): void {
  for (const dialog of asked) dialog.remove();
}
