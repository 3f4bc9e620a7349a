import { when } from 'mobx';
import { loginText, mainState } from '../shared/page';

/** Whoever has to choose a password first has a name already, but isn't in. */
function isSomebodyIn(): boolean {
  const login = mainState()?.loginInfo.loginInfo;
  return !login || Boolean(login.get('token')) || (loginText('uid') !== '' && !login.get('init'));
}

/**
 * This module is made ready while the login form still waits for its user. Whatever anybody could notice of it
 * begins with the first login; at once where somebody is in already.
 */
export const onFirstUser = (begin: () => void): void => void when(isSomebodyIn, begin);
