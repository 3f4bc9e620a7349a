import { when } from 'mobx';
import { loginText, mainState } from '../shared/page';

/**
 * Whether a user is logged in. One who must choose a password first has a `uid` already, but isn't.
 */
function isSomebodyIn(): boolean {
  const login = mainState()?.loginInfo.loginInfo;
  return !login || Boolean(login.get('token')) || (loginText('uid') !== '' && !login.get('init'));
}

/**
 * Runs `begin` at the first login, or at once if somebody is logged in. This module is loaded while
 * the login form still waits for its user, who mustn't notice anything of it.
 */
export const onFirstUser = (begin: () => void): void => void when(isSomebodyIn, begin);
