/*
 * Checks and changes passwords, and finds an account for somebody who is not logged in. A change
 * first proves the old password, then tests the new one, stores its digest and finally ends the
 * user's other logins. The open endpoints have no logged-in user to rely on and start from the
 * account name in the input.
 */
import type { Call, Endpoints, OpenEndpoints } from '../handler';
import { kick } from '../kicks';
import { Refusal } from '../wire/answer';
import { type Fields, nested, text } from '../wire/fields';
import { changeUser } from '../world/keepings';
import type { Session } from '../world/sessions';
import type { User, World } from '../world/world';
import { digest } from './login';

const STRENGTH = '1';

/** Eight to twenty printable characters of three kinds, without the account. */
function refuseWeak(password: string, { account }: User): void {
  // Counts how many of the four kinds occur. "Abcdefg1" has three kinds and eight characters, so
  // it fits; a space is allowed and counts as the fourth kind.
  const kinds = [/[A-Z]/, /[a-z]/, /\d/, /[^A-Za-z\d]/].filter((kind) => kind.test(password));
  const isFit = /^[\x20-\x7e]{8,20}$/.test(password) && kinds.length >= 3;
  if (!isFit || password.includes(account)) throw new Refusal('10002006', '密码不符合安全要求');
}

/** Other devices have to log in with the new password. */
function sendOthersOff(call: Call): void {
  const { world, hub, me, session } = call;
  // Sessions are compared by their login, so whatever shares the login of this call stays
  // connected.
  const isOther = ({ login }: Session) => login !== session.login;
  const links = hub.of(me.uid).filter((link) => isOther(link.session));
  for (const link of links) kick(call, link, 'passwordChanged', session.device);
  for (const other of world.sessions.of(me.uid).filter(isOther)) world.sessions.end(other);
}

export const endpoints: Endpoints = {
  'im/user/pwdconfigure': () => ({ pwd_security_level: STRENGTH }),

  /** Types: "1" only checks the old password, "2" changes it, "3" sets the first own one. */
  'im/user/resetPwd': (input, call) => {
    const { me } = call;
    const { old_password, new_password } = nested(input.user_info);
    const type = text(input.reset_type);
    // Type "3" goes without the old password only until the user has chosen one. After that it is
    // treated like "2".
    const isFirst = type === '3' && !me.choseOwnPassword;
    // The old password arrives as a digest and is compared as it is, while the new one arrives as
    // plain text, which refuseWeak needs, and is digested below.
    if (!isFirst && text(old_password) !== me.passwordDigest) {
      throw new Refusal('10002012', '原密码错误');
    }
    if (type === '1') return {};
    const password = text(new_password);
    refuseWeak(password, me);
    changeUser(call.world, me, { passwordDigest: digest(password), choseOwnPassword: true });
    sendOthersOff(call);
  },
};

/**
 * Keeps the first character, the last one before the @ and all that follows: a name part "maria"
 * becomes "m***a".
 */
const masked = (email: string) => email.replace(/^(.).*(.@)/, '$1***$2');

function withAccount(input: Fields, world: World): User {
  // The input is trimmed and put in lower case before an exact comparison, so an account has to be
  // stored in lower case to be found.
  const account = text(input.account).trim().toLowerCase();
  const user = [...world.users.values()].find((one) => one.account === account);
  if (!user) throw new Refusal('10002011', '账号不存在');
  return user;
}

export const openEndpoints: OpenEndpoints = {
  'im/user/userinfo': (input, { world }) => ({
    datas: { encrypt_email: masked(withAccount(input, world).email) },
  }),
  /** There is no mail here; a known account is all that can be checked. */
  'im/user/resetpwdemail': (input, { world }) => {
    withAccount(input, world);
  },
};
