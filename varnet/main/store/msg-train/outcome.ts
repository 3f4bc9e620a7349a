import type { Rec } from '../../../shared/read';
import { isResSuccess } from '../../../shared/request-tip';
import { toast } from '../../../shared/toast';
import { isUnanswered, reasonOf } from '../../reason';

const SECONDS = 5;

export function showError(content: string): void {
  toast.error({ content, duration: SECONDS });
}

/** Tells the user how an operation went, and the caller whether it succeeded. */
export function tellOutcome(answer: Rec, operation: string, done: string): boolean {
  if (isResSuccess(answer)) {
    toast.success({ content: done, duration: SECONDS });
    return true;
  }
  const reason = isUnanswered(answer) ? '，通讯异常。' : `：${reasonOf(answer)}`;
  showError(`${operation}操作失败${reason}`);
  return false;
}
