/*
 * Answers what clients ask about groups: their details, the caller's own list of groups and the
 * members of one group. The commands pick the groups by id or by the caller, then pass them to
 * builders that turn a group or member into wire fields. Where the client sends a mask, the
 * builder fills in all fields first and `items` gets them together with the mask. Member lists
 * follow group.memberVersion: the client names the version it holds and gets the list in pages,
 * just the changes, or a refusal.
 */
import { findGroup, knows, notInGroup, ownGroup } from '../access';
import type { Call, Commands, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, number, text, texts } from '../wire/fields';
import { bits, items } from '../wire/items';
import {
  EXTERNAL_GROUP,
  type Group,
  groupsOf,
  MEMBER_LIMIT,
  type Member,
  ownerOf,
  roleIn,
} from '../world/groups';
import { inboxOf } from '../world/inbox';

/**
 * The second argument is where a list starts: eight names come first, so the next list starts at
 * 8n, and its five names lead on to 13n. Positions 18 to 22 have no name here, which is why
 * is_public needs a start of its own. A name added in the middle would shift those after it. The
 * names must match the keys that infoFields returns.
 */
const INFO = {
  ...bits(['id', 'session_id', 'type', 'name', 'announce', 'icon', 'icon_type', 'host_cid']),
  ...bits(['host_uid', 'cid', 'dept_id', 'mem_numlimit', 'historymsg_setting'], 8n),
  ...bits(['validate_setting', 'info_uc', 'mem_uc', 'create_time', 'update_time'], 13n),
  ...bits(['is_public'], 23n),
};

/** The most groups that are answered in one request. */
const MOST_GROUPS = 20;

const NOTHING_NEW = '99';
const STALE_CACHE = '10005030';

/**
 * The operator_type of a member entry. Full pages carry only PRESENT; GONE appears in
 * memberChanges, for members to be removed from the client's list.
 */
const PRESENT = '1';
const GONE = '2';

/** "s" for a picture of the group's own, "c" for one composed of its members. */
const iconType = (group: Group) => (group.icon ? '115' : '99');

/**
 * Undefined if the owner isn't among the world's users, so callers need a fallback: hostCid takes
 * the group's own cid, groupRecord an empty id and name.
 */
const hostOf = ({ world }: Call, group: Group) => world.users.get(ownerOf(group));

/** The organisation of the group's owner. Clients tell by it whether a group is an external one. */
const hostCid = (call: Call, group: Group): string => hostOf(call, group)?.cid ?? group.cid;

function infoFields(call: Call, group: Group): Fields {
  const { settings } = group;
  return {
    id: group.id,
    session_id: group.id,
    type: group.type,
    name: group.name,
    announce: group.announce,
    icon: group.icon,
    icon_type: iconType(group),
    host_cid: hostCid(call, group),
    host_uid: ownerOf(group),
    cid: group.cid,
    dept_id: group.dept,
    mem_numlimit: String(MEMBER_LIMIT),
    historymsg_setting: settings.history,
    validate_setting: settings.validate,
    info_uc: String(group.infoVersion),
    mem_uc: String(group.memberVersion),
    create_time: String(group.created),
    update_time: String(group.updated),
    is_public: settings.isPublic,
  };
}

/** A group as its members see it in the details. */
export function groupRecord(call: Call, group: Group): Fields {
  const { settings } = group;
  const host = hostOf(call, group);
  // The pinned and muted flags belong to the caller, not to the group. Without an inbox entry for
  // the group, both are answered as '0'.
  const entry = inboxOf(call.world, call.me.uid).find(group.id);
  return {
    group_id: group.id,
    name: group.name,
    icon: group.icon,
    icon_type: iconType(group),
    announce: group.announce,
    type: group.type,
    cid: group.cid,
    host_cid: hostCid(call, group),
    host_uid: host?.uid ?? '',
    host_name: host?.name ?? '',
    did: group.dept,
    session_id: group.id,
    mem_num_limit: String(MEMBER_LIMIT),
    member_count: String(group.members.size),
    history_setting: settings.history,
    validate_setting: settings.validate,
    at_all_setting: settings.atAll,
    display_dept_setting: settings.displayDept,
    update_group_only: settings.updateOnly,
    public_group: settings.isPublic,
    in_group: group.members.has(call.me.uid) ? '1' : '0',
    user_role_type: roleIn(group, call.me.uid) ?? '0',
    user_session_top: entry?.pinned ? '1' : '0',
    user_msg_setting: entry?.muted ? '1' : '0',
    create_time: String(group.created),
    update_time: String(group.updated),
  };
}

/**
 * The type depends on who asks: a group whose cid differs from the caller's is listed as
 * EXTERNAL_GROUP, whatever type it has itself.
 */
const listEntry = (call: Call, group: Group): Fields => ({
  group_id: group.id,
  group_name: group.name,
  group_icon: group.icon,
  group_type: group.cid === call.me.cid ? group.type : EXTERNAL_GROUP,
  mem_type: roleIn(group, call.me.uid) ?? '0',
  public_group: group.settings.isPublic,
  host_cid: hostCid(call, group),
});

const MEMBER_MASK = bits([
  'id',
  'uid',
  'memname',
  'session_top',
  'msg_setting',
  'memtype',
  'create_time',
  'update_time',
]);

/**
 * The pin and mute fields are fixed at '0', whoever the member is. A member whose user isn't found
 * keeps his entry, with an empty name.
 */
function memberEntry(call: Call, group: Group, member: Member, mask: string): Fields {
  const fields = {
    id: group.id,
    uid: member.uid,
    memname: call.world.users.get(member.uid)?.name ?? '',
    session_top: '0',
    msg_setting: '0',
    memtype: member.role,
    create_time: String(member.joined),
    update_time: String(member.joined),
  };
  return { uid: member.uid, operator_type: PRESENT, datas: items(MEMBER_MASK, mask, fields) };
}

/**
 * Cuts one page out of the members in the order of the map; `begin` is an index, not a uid. With
 * 450 members and a limit of 200, the pages start at 0, 200 and 400; the last one has
 * continue_type '0' and begin_id '0', since 400 + 200 isn't below 450.
 */
function memberPage(call: Call, group: Group, input: Fields, begin: number): Fields {
  const limit = number(input.data_limit, 200);
  const members = [...group.members.values()];
  const more = begin + limit < members.length;
  return {
    members: members
      .slice(begin, begin + limit)
      .map((member) => memberEntry(call, group, member, text(input.mask))),
    server_uc: String(group.memberVersion),
    update_all: '1',
    continue_type: more ? '1' : '0',
    begin_id: more ? String(begin + limit) : '0',
  };
}

/**
 * Puts together those whose version is above `since` and those who left after it, all in one
 * answer without pages. With `since` 7, a member of version 8 is sent and one of version 7 isn't.
 */
function memberChanges(call: Call, group: Group, since: number, mask: string): Fields {
  const changed = [...group.members.values()].filter((member) => member.version > since);
  const left = [...group.left].filter(([, version]) => version > since);
  return {
    members: [
      ...changed.map((member) => memberEntry(call, group, member, mask)),
      ...left.map(([uid]) => ({ uid, operator_type: GONE, datas: [] })),
    ],
    server_uc: String(group.memberVersion),
    update_all: '0',
    continue_type: '0',
    begin_id: '0',
  };
}

/**
 * Whether the client's list of members is intact. It sends the sum of their ids; a wrong one means
 * that its cache is damaged.
 */
function holdsSame(group: Group, since: number, sum: string): boolean {
  // The sum can be compared only at equal versions. A client that is behind rightly holds another
  // list, so it passes here and gets the changes.
  if (since < group.memberVersion) return true;
  const ids = [...group.members.keys()];
  // Added as BigInt, so that long ids don't lose digits as they would as numbers. Each uid has to
  // be a whole number in text form, or BigInt throws. Members '3' and '5' give '8'; a group
  // without members gives '0'.
  return String(ids.reduce((total, uid) => total + BigInt(uid), 0n)) === sum;
}

export const commands: Commands = {
  '2021': (input, call) => {
    // Cut before the lookup, so unknown and hidden ids count towards the limit too. They are then
    // dropped without an error.
    const groups = texts(input.group_ids)
      .slice(0, MOST_GROUPS)
      .flatMap((id) => call.world.groups.get(id) ?? [])
      .filter((group) => group.members.has(call.me.uid) || group.settings.isPublic === '1')
      .map((group) => ({
        group_id: group.id,
        datas: items(INFO, text(input.mask), infoFields(call, group)),
      }));
    return { groups };
  },

  '2022': (input, call) => {
    const group = ownGroup(call, input.group_id);
    return memberPage(call, group, input, number(input.begin_id));
  },

  /**
   * Changes in the member list since a version. If nothing has changed, or the version doesn't
   * exist yet, the answer is a failure without data.
   */
  '2023': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const held = number(input.client_uc);
    const begin = number(input.begin_id);
    if (held > group.memberVersion) throw new Refusal(STALE_CACHE, '成员版本无效');
    // A further page makes sense only while the list is still the one that the first page came
    // from. If the version has moved on, the indexes may have shifted, so the client starts again
    // from 0.
    if (begin > 0) return memberPage(call, group, input, held === group.memberVersion ? begin : 0);
    // Has to come before the check for equal versions: a client with the current version but a
    // wrong sum needs the full list, not the answer that nothing changed.
    if (held === 0 || !holdsSame(group, held, text(input.uc_verify))) {
      return memberPage(call, group, input, 0);
    }
    if (held === group.memberVersion) throw new Refusal(NOTHING_NEW, 'nothing changed');
    return memberChanges(call, group, held, text(input.mask));
  },

  '2025': (input, call) => {
    const begin = number(input.begin_id);
    const limit = number(input.data_limit, 50);
    const groups = groupsOf(call.world, call.me.uid);
    const more = begin + limit < groups.length;
    return {
      groups: groups.slice(begin, begin + limit).map((group) => listEntry(call, group)),
      server_uc: '1',
      continue_type: more ? '1' : '0',
      begin_id: more ? String(begin + limit) : '0',
    };
  },

  '2030': (input, call) => {
    // Filters the caller's own groups instead of looking up each id, so foreign or unknown ids
    // vanish and an id sent twice gives one entry.
    const wanted = new Set(texts(input.group_ids));
    const groups = groupsOf(call.world, call.me.uid).filter((group) => wanted.has(group.id));
    return { groups: groups.map((group) => listEntry(call, group)) };
  },
};

/**
 * Whether the caller may have been invited. Only he has the invitation, so it is enough that he
 * knows a member.
 */
function mayBeInvited(call: Call, group: Group): boolean {
  // Somebody who has left is turned down even if he knows a member. The caller of this method asks
  // it only for groups that aren't public.
  if (group.left.has(call.me.uid)) return false;
  const members = [...group.members.keys()].flatMap((uid) => call.world.users.get(uid) ?? []);
  return members.some((user) => knows(call, user));
}

export const endpoints: Endpoints = {
  /** Those who aren't members get the group's record without its notice. */
  'im/group/getMemberGroupInfo': (input, call) => {
    const group = findGroup(call, input.group_id);
    const record = groupRecord(call, group);
    if (group.members.has(call.me.uid)) return { datas: record };
    if (group.settings.isPublic !== '1' && !mayBeInvited(call, group)) throw notInGroup();
    return { datas: { ...record, announce: '' } };
  },
};
