/*
 * Creates groups, dissolves them, hands them to a new owner and appoints or dismisses managers.
 * Creation builds an empty group, fills it with its owner and members, and only then stores it in
 * the world. The other handlers take their group from ownedGroup and change it in place. News
 * follows the change: tell carries an event with data, and say carries a line about the people
 * concerned.
 */
import { ownedGroup } from '../access';
import { say, summary, tell } from '../group-news';
import type { Call, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, text, texts } from '../wire/fields';
import {
  DEFAULT_SETTINGS,
  DEPARTMENT_GROUP,
  type Group,
  INTERNAL_GROUP,
  MANAGER,
  MEMBER,
  OWNER,
  ownerOf,
  setMember,
} from '../world/groups';
import { cloudId } from '../world/ids';
import type { User } from '../world/world';
import { chosen, join, leave, usersOf } from './group-members';
import { readSetting } from './group-settings';
import { groupRecord } from './groups';

/** New groups get the names of their first members. */
const firstNames = (users: User[]) =>
  users
    .slice(0, 4)
    .map((user) => user.name)
    .join('、');

/**
 * Returns a group without members that is not yet in world.groups; the caller adds the owner and
 * stores it. The id is numbered from the count of stored groups: with 12 stored, cloudId gets
 * 100_012. Dismissed groups are flagged and stay in the map, which keeps that count from going
 * back.
 */
function make({ world, me }: Call, input: Fields): Group {
  const dept = text(input.did);
  // An unknown department gives undefined, which differs from the caller's cid, so it is refused
  // just like one of another organisation. An empty did skips the check.
  if (dept && world.depts.get(dept)?.cid !== me.cid) throw new Refusal('10005002', '部门不存在');
  const now = world.now();
  // readSetting returns an empty object for a field that was not sent, so the default survives the
  // spread. An invalid value throws here, before anything is stored.
  return {
    id: cloudId(world.corps.get(me.cid)?.cloud ?? 0, 100_000 + world.groups.size),
    cid: me.cid,
    type: dept ? DEPARTMENT_GROUP : INTERNAL_GROUP,
    dept,
    name: text(input.name).trim(),
    icon: '',
    announce: text(input.announce),
    members: new Map(),
    left: new Map(),
    settings: {
      ...DEFAULT_SETTINGS,
      ...readSetting(input, 'history_setting'),
      ...readSetting(input, 'validate_setting'),
    },
    memberVersion: 0,
    infoVersion: 1,
    created: now,
    updated: now,
    dismissed: false,
  };
}

/**
 * Skips people outside the group and the caller, so nobody changes his own role here. If nobody is
 * left, no news goes out.
 */
function setRole(call: Call, group: Group, uids: string[], role: string, event: string): void {
  const changed = uids.filter((uid) => group.members.has(uid) && uid !== call.me.uid);
  if (changed.length === 0) return;
  for (const uid of changed) setMember(group, uid, role, call.world.now());
  tell(call, group, 'newRole', { user_type: role }, changed);
  say(call, group, event, usersOf(call, changed));
}

export const endpoints: Endpoints = {
  'im/group/createGroup': (input, call) => {
    const { world, me } = call;
    const others = chosen(input, call).filter((user) => user !== me);
    if (others.length === 0) throw new Refusal('10005002', '请选择群成员');
    const group = make(call, input);
    group.name ||= firstNames([me, ...others]);
    // The owner goes in before join, which then counts him towards the member limit.
    setMember(group, me.uid, OWNER, group.created);
    join(call, group, others);
    // Stored after join, so a refusal for too many members leaves no group behind.
    world.groups.set(group.id, group);
    tell(call, group, 'created', summary(group));
    say(call, group, 'create', others);
    return { datas: groupRecord(call, group) };
  },

  'im/group/dismissGroup': (input, call) => {
    const group = ownedGroup(call, input.group_id);
    leave(call, group, [...group.members.keys()], 'dismissed');
    group.dismissed = true;
  },

  'im/group/transferGroup': (input, call) => {
    const group = ownedGroup(call, input.group_id);
    const [next] = usersOf(call, [text(input.owner_uid)]);
    if (!next || !group.members.has(next.uid)) throw new Refusal('10005006', '对方不是群成员');
    const now = call.world.now();
    // ownerOf has to run before the new owner is set, or two members would hold the role. If next
    // already is the owner, the second call gives him the role back.
    setMember(group, ownerOf(group), MEMBER, now);
    setMember(group, next.uid, OWNER, now);
    const host = { host_uid: next.uid, host_cid: next.cid, host_name: next.name };
    tell(call, group, 'newOwner', host);
    say(call, group, 'transferOwner', [next]);
    // Leaving comes last, after the news of the transfer. An owner who names himself stays, since
    // the group would otherwise lose its owner.
    if (text(input.quit) === '1' && next !== call.me) leave(call, group, [call.me.uid], 'left');
  },

  'im/group/setGroupManager': (input, call) => {
    const group = ownedGroup(call, input.group_id);
    setRole(call, group, texts(input.manager_uids), MANAGER, 'addManager');
  },

  'im/group/unsetGroupManager': (input, call) => {
    const group = ownedGroup(call, input.group_id);
    setRole(call, group, texts(input.unset_manager_uids), MEMBER, 'removeManager');
  },
};
