import { mainState } from '../page';
import { beginningOf } from '../values/beginning';
import { getAliasById } from './alias';

/**
 * What somebody is called as others are to read it, too: as the server knows him, and as a message says only where
 * nobody does. Anybody can write any name into his messages.
 */
export const ownNameOf = (uid = '', written = ''): string =>
  beginningOf(mainState()?.userInfo.userInfo.get(uid)?.name || written);

/** What somebody is called on the screen: as the user calls him, or else by his own name. */
export const nameOf = (uid?: string, written?: string): string =>
  getAliasById(uid) || ownNameOf(uid, written);
