/*
 * Turns the ids in a call into groups, apps and conversations, or throws the Refusal that the
 * caller is to get. The checks for groups build on each other, from existence to membership to
 * ownership, so the first one that fails decides the answer. `enter` applies them according to the
 * kind of conversation.
 */
import type { Call } from './handler';
import { Refusal } from './wire/answer';
import { text } from './wire/fields';
import { type App, SYSTEM_APP } from './world/apps';
import { isContact } from './world/contacts';
import { type Group, OWNER, roleIn } from './world/groups';
import {
  APP,
  type Conversation,
  GROUP,
  inGroup,
  SINGLE,
  singleWith,
  withApp,
} from './world/messages';
import type { User } from './world/world';

/**
 * These are functions so that each refusal is a new error, made where it is needed; the caller has
 * to throw it.
 */
export const notAllowed = () => new Refusal('10005003', '没有权限进行该操作');
export const invalid = () => new Refusal('31', '消息内容无效');
export const notInGroup = () => new Refusal('10005004', '你已被移出该群聊');

export function findGroup({ world }: Call, id: unknown): Group {
  const group = world.groups.get(text(id));
  // A dismissed group may still be in the map, so it is refused just like an unknown id.
  if (!group || group.dismissed) throw new Refusal('10005001', '群聊已解散');
  return group;
}

/** A group that the caller belongs to. */
export function ownGroup(call: Call, id: unknown): Group {
  const group = findGroup(call, id);
  if (!group.members.has(call.me.uid)) throw notInGroup();
  return group;
}

/** A group that the caller owns. */
export function ownedGroup(call: Call, id: unknown): Group {
  const group = ownGroup(call, id);
  if (roleIn(group, call.me.uid) !== OWNER) throw notAllowed();
  return group;
}

/** Colleagues know each other; others first have to become contacts. */
export const knows = ({ world, me }: Call, { cid, uid }: User) =>
  cid === me.cid || isContact(world, me.uid, uid);

export function findApp({ world }: Call, id: unknown): App {
  const app = world.apps.get(text(id));
  if (!app) throw new Refusal('10007001', '应用不存在');
  return app;
}

/** A conversation that the caller may read and change. */
export function enter(call: Call, kind: string, id: string): Conversation {
  const { world, me } = call;
  if (kind === GROUP) return inGroup(world, ownGroup(call, id).id);
  if (kind === SINGLE && world.users.has(id)) return singleWith(world, me.uid, id);
  // SYSTEM_APP is let in even if it has no entry among the apps. An unknown id and an unknown kind
  // both fall through to the same refusal below.
  if (kind === APP && (world.apps.has(id) || id === SYSTEM_APP)) return withApp(world, id, me.uid);
  throw new Refusal('99', 'db record is not exist.');
}
