import { codeOf, isResSuccess } from '../../shared/answers/answer';
import { changes } from '../../shared/answers/changes';
import { loginText } from '../../shared/page';
import { io } from '../io';

const WRONG_OLD_PASSWORD = 10002012;
/** What the server is to do: see `GoResetPwd`. */
const ONLY_CHECK = '1';

const ask = (reset_type: string, old_password: string, new_password = '') =>
  io.user.GoResetPwd({
    reset_type,
    user_info: { cid: loginText('cid'), uid: loginText('uid'), new_password, old_password },
  });

const change = changes();

/**
 * Gives the user another password. Browsers repeat a request behind which the line broke, and by then the old password
 * is truly wrong: so whether the new one holds is also looked up before anybody is told that.
 */
export async function setNewPassword(type: string, old: string, wanted: string) {
  const isSet = { ask: () => ask(ONLY_CHECK, wanted), isDone: () => true };
  const answer = await change('', () => ask(type, old, wanted), isSet);
  if (codeOf(answer) !== WRONG_OLD_PASSWORD) return answer;
  const check = await isSet.ask();
  return isResSuccess(check) ? check : answer;
}
