import { outcomeOf } from 'relvo';
import { Latest, type StillCounts } from '../../shared/answers/latest';
import { loginText, mainAction, mainIo, mainState } from '../../shared/page';
import type { MessageSender } from '../../shared/types';

/** Waits a random time, since everybody who has got the same message would ask at the same moment. */
const WITHIN_MS = 30_000;
const AGAIN_AFTER_MS = 600_000;

/** Those who are asked for together, when one random wait ends. */
interface Round {
  counts: StillCounts;
  uids: Set<string>;
}

const users = new Latest(() => loginText('uid'));
let next: Round | undefined;
/** When a person was last asked for, by the logged-in user and the person. */
const asked = new Map<string, number>();

/** Whether a sender's name and picture in a message, if any, are the known ones. */
export function isAsKnown({ uid = '', n, a }: MessageSender): boolean {
  const known = mainState()?.userInfo.userInfo.get(uid);
  return known !== undefined && (!n || n === known.name) && (!a || a === known.avatar);
}

/** The store of people keeps all else that the login knows of the user. */
async function askForSelf({ counts }: Round): Promise<void> {
  const answer = await mainAction()?.userInfo.getUserInfo([loginText('uid')]);
  const name = answer?.formatData?.name;
  if (counts() && name) mainAction()?.loginInfo.update({ name });
}

/** If there is no answer, asks again at another random moment. */
async function askForOthers({ counts, uids }: Round): Promise<void> {
  const answer = await mainAction()?.userInfo.getNames([...uids]);
  if (!answer || ['done', 'refused'].includes(outcomeOf(answer))) return;
  await mainIo()?.login.whenLoggedOn();
  if (counts()) uids.forEach(collect);
}

function begin(): Round {
  const round = { counts: users.join(), uids: new Set<string>() };
  setTimeout(() => {
    if (next === round) next = undefined;
    if (!round.counts()) return;
    if (round.uids.delete(loginText('uid'))) void askForSelf(round);
    if (round.uids.size > 0) void askForOthers(round);
  }, Math.random() * WITHIN_MS);
  return round;
}

function collect(uid: string): void {
  if (!next?.counts()) next = begin();
  next.uids.add(uid);
}

/**
 * Asks the server what somebody is called and looks like. Until it answers he is called as before: what his messages
 * say of him anybody can write.
 */
export function askWhoIs(uid: string): void {
  const now = Date.now();
  const key = `${loginText('uid')} ${uid}`;
  const last = asked.get(key);
  if (last !== undefined && now - last < AGAIN_AFTER_MS) return;
  asked.set(key, now);
  collect(uid);
}
