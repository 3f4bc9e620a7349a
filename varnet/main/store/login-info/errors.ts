import { getText } from '../../../shared/lang';
import { requestTip } from '../../../shared/request-tip';
import { errCodeOf, errMsgOf, isRefusal, type LoginAnswer } from './answer';

export const ERROR_SECONDS = 10;

const ACCOUNT_DISABLED = '10000021';
const ORGANISATION_DISABLED = '10000100';

/** What the user can do about it; codes below 500, too, mean that the server is ill. */
export function loginError(answer: LoginAnswer): string {
  const code = errCodeOf(answer);
  if (!isRefusal(answer) || Number(code) < 500) return getText('error.serverError');
  if (code === ACCOUNT_DISABLED) return getText('loginPage.accountDisabled');
  if (code === ORGANISATION_DISABLED) return getText('loginPage.orgDisabled');
  return errMsgOf(answer) || getText('error.serverError');
}

export function showError(errMsg: string): void {
  requestTip.show({ errMsg, errStatus: 'error', duration: ERROR_SECONDS });
}
