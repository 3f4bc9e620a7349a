/*
 * Copies the first group of the world into large groups of one corporation, all with the same
 * people, and posts one message from the corporation's user in each. It changes the world directly
 * and sends no push itself.
 */
import { CORPORATION } from '../../server/index';
import { MEMBER, OWNER } from '../../server/world/groups';
import { post } from '../../server/world/inbox';
import { inGroup } from '../../server/world/messages';
import { awaken } from '../../server/world/on-demand';
import type { User, World } from '../../server/world/world';

/** So many are in one of its groups. */
export const CROWD = 5000;

/** Makes groups of the corporation's user and thousands of his colleagues, each with an unread message of his own. */
export function addCrowds(world: World, count: number): { ids: string[]; people: User[] } {
  awaken(world, CORPORATION.account);
  const me = [...world.users.values()].find(({ account }) => account === CORPORATION.account);
  const [like] = world.groups.values();
  const [entry] = like?.members.values() ?? [];
  if (!me || !like || !entry) throw new Error('The sample organisation has no group');
  const { cid, uid: from, name } = me;
  // The cut is an upper limit: a corporation with fewer users gives smaller groups.
  const people = [...world.users.values()].filter((user) => user.cid === cid).slice(0, CROWD);
  const unreadBy = people.map(({ uid }) => uid).filter((uid) => uid !== from);
  const body = JSON.stringify({
    r: { type: '1' },
    u: { uid: from, n: name },
    dt: [{ txt: { v: '各位好' } }],
  });
  const add = (at: number): string => {
    const id = `${BigInt(like.id) + 200_000n + BigInt(at)}`;
    // Each group gets a map and entries of its own, made from one member's entry with uid and role
    // replaced.
    const members = new Map(
      people.map(({ uid }) => [uid, { ...entry, uid, role: uid === from ? OWNER : MEMBER }]),
    );
    // The copied group may belong to another corporation, so its cid is replaced too.
    world.groups.set(id, { ...like, cid, id, members, left: new Map(), name: `全员 ${at}` });
    post(world, inGroup(world, id), { from, type: '1', body, unreadBy });
    return id;
  };
  return { ids: Array.from({ length: count }, (_, at) => add(at)), people };
}
