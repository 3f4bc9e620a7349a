import { isUnanswered, reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import type { Rec } from '../../../shared/values/read';
import { isResSuccess } from '../../../shared/widgets/request-tip';
import { toast } from '../../../shared/widgets/toast';

const SECONDS = 5;

export function showError(content: string): void {
  toast.error({ content, duration: SECONDS });
}

/** Why something that follows the user to all devices was not stored. */
export function tellNotSaved(reason: string): void {
  showError(getText('msgTrain.outcome.notSaved', '保存失败($0)', [reason]));
}

const succeeded = (operation: string): string =>
  getText('msgTrain.outcome.succeeded', '$0操作成功。', [operation]);

/** Tells the user how an operation went, and the caller whether it succeeded. */
export function tellOutcome(answer: Rec, operation: string, done = succeeded(operation)): boolean {
  if (isResSuccess(answer)) {
    toast.success({ content: done, duration: SECONDS });
    return true;
  }
  const failure = isUnanswered(answer)
    ? getText('msgTrain.outcome.unanswered', '$0操作失败，通讯异常。', [operation])
    : getText('msgTrain.outcome.failed', '$0操作失败：$1', [operation, reasonOf(answer)]);
  showError(failure);
  return false;
}
