import { Latest } from '../../shared/answers/latest';
import { loginText, mainAction, mainState } from '../../shared/page';
import type { MessageSender } from '../../shared/types';

/** Everybody who has got the same message would ask at the same moment. */
const WITHIN_MS = 30_000;
const AGAIN_AFTER_MS = 600_000;

const users = new Latest(() => loginText('uid'));
/** When somebody was last asked for. */
const asked = new Map<string, number>();

/** Whether a message says of its sender what is known of him. It needn't say anything. */
export function isAsKnown({ uid = '', n, a }: MessageSender): boolean {
  const known = mainState()?.userInfo.userInfo.get(uid);
  return known !== undefined && (!n || n === known.name) && (!a || a === known.avatar);
}

/**
 * Asks the server what somebody is called and looks like. Until it answers he is called as before: what his messages
 * say of him anybody can write.
 */
export function askWhoIs(uid: string): void {
  const now = Date.now();
  const last = asked.get(uid);
  if (last !== undefined && now - last < AGAIN_AFTER_MS) return;
  asked.set(uid, now);
  const counts = users.join();
  setTimeout(async () => {
    if (!counts()) return;
    const answer = await mainAction()?.userInfo.getUserInfo([uid]);
    const name = answer?.formatData?.name;
    // The store of people keeps all else that the login knows of the user.
    if (counts() && name && uid === loginText('uid')) mainAction()?.loginInfo.update({ name });
  }, Math.random() * WITHIN_MS);
}
