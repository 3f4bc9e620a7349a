/*
 * Builds the whole sample in a fixed order, each step on what the earlier ones left in the world.
 * Groups need the people, history needs the groups, and the habits pick from messages that history
 * has posted. The two large organisations are only registered, by account and phone, and their
 * callbacks build them later.
 */
import { badgesOf } from '../apps';
import { followsOf } from '../follows';
import { makeOnDemand } from '../on-demand';
import type { World } from '../world';
import { REQUESTS } from './approvals';
import { APPROVAL, addApps } from './apps';
import { fillBusyAccount } from './busy';
import { addCorporation } from './corporation';
import { addGroups } from './groups';
import { addHistory } from './history';
import { addHabits } from './keepings';
import { BUSY, CORPORATION, HOME, SAMPLE, userId } from './logins';
import { addMedia } from './media';
import { addPeople, digest } from './people';
import { addStickers } from './stickers';

export { BUSY, CORPORATION, HOW_TO_LOG_IN, SAMPLE, SPECIAL_ACCOUNTS } from './logins';

const TWO_MONTHS = 60 * 24 * 3600;

/** An organisation that was at work when the newcomer came in. */
export function fillWithSample(world: World): void {
  // Read once, so that groups and messages are dated from the same moment.
  const now = world.now();
  addPeople(world);
  addApps(world);
  addMedia(world);
  addStickers(world);
  addGroups(world, now - TWO_MONTHS);
  followsOf(world, SAMPLE.uid).set(userId(HOME, 18), SAMPLE.cid);
  // The badge counts the sample's requests, so it follows when one is added to REQUESTS.
  badgesOf(world, SAMPLE.uid).set(APPROVAL, REQUESTS.length);
  addHistory(world, now);
  addHabits(world);
  makeOnDemand(world, [BUSY.account, BUSY.phone], () => fillBusyAccount(world, digest));
  const { account, phone } = CORPORATION;
  makeOnDemand(world, [account, phone], () => addCorporation(world, digest));
}
