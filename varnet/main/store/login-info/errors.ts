import { codeOf, reasonOf } from '../../../shared/answers/answer';
import { getText } from '../../../shared/lang';
import { requestTip } from '../../../shared/widgets/request-tip';
import { isRefusal, type LoginAnswer } from './answer';

export const ERROR_SECONDS = 10;

const ACCOUNT_DISABLED = 10_000_021;
const ORGANISATION_DISABLED = 10_000_100;

/**
 * The text that the login page shows for a failure. Codes below 500 mean that the server is out of
 * order.
 */
export function loginError(answer: LoginAnswer): string {
  const code = codeOf(answer);
  if (!isRefusal(answer) || code < 500) return getText('error.serverError');
  if (code === ACCOUNT_DISABLED) return getText('loginPage.accountDisabled');
  if (code === ORGANISATION_DISABLED) return getText('loginPage.orgDisabled');
  return reasonOf(answer) || getText('error.serverError');
}

export function showError(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error', duration: ERROR_SECONDS });
}
