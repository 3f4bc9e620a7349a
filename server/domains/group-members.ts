/*
 * Moves people into and out of groups and keeps the queue of those who wait for a leader's word.
 * Request fields become users through chosen and usersOf; join and leave then change the member
 * list and the inbox entries. leave announces itself, whereas after join the caller has to send
 * the news. wait fills the queue, join clears it and command 2024 lists it. Group creation,
 * dismissal and transfer elsewhere build on the same helpers.
 */
import { randomBytes } from 'node:crypto';
import { findGroup, knows, notAllowed, ownGroup } from '../access';
import { say, summary, tell } from '../group-news';
import type { Call, Commands, Endpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, text, texts } from '../wire/fields';
import { bits, items } from '../wire/items';
import { membersBelow } from '../world/directory';
import {
  type Group,
  leads,
  MEMBER,
  MEMBER_LIMIT,
  OWNER,
  removeMember,
  roleIn,
  setMember,
} from '../world/groups';
import { inboxOf } from '../world/inbox';
import type { User } from '../world/world';

/**
 * The keys are the only reasons leave accepts, through keyof; the values are what goes out as
 * quit_type.
 */
const QUITS = { removed: '1', dismissed: '2', left: '3' };

/** How somebody came to ask: by an invitation, or by himself. */
const INVITED = '105';
const APPLIED = '117';
const WAITS = '10005009';

interface JoinRequest {
  kind: string;
  inviter: User | undefined;
  time: number;
}

/** Who waits for a manager's word. */
const requests = new WeakMap<Group, Map<User, JoinRequest>>();

const REQUEST = bits([
  'id',
  'validate_uid',
  'validate_name',
  'join_type',
  'inviter_uid',
  'inviter_name',
  'create_time',
]);

/**
 * Keeps the given order and drops unknown uids: flatMap flattens the empty array away, so two uids
 * of which one is unknown give one user.
 */
export const usersOf = ({ world }: Call, uids: string[]): User[] =>
  uids.flatMap((uid) => world.users.get(uid) ?? []);

/** People named one by one, and everybody in the departments named. */
export function chosen(input: Fields, call: Call): User[] {
  const inDepts = texts(input.dids).flatMap((id) => membersBelow(call.world, call.me.cid, id));
  const named = usersOf(call, texts(input.members));
  // Covers only people named by uid, not those found through a department. One person the caller
  // doesn't know refuses the whole request, while unknown uids are already gone by now.
  if (!named.every((user) => knows(call, user))) {
    throw new Refusal('10005020', '只能邀请同事和联系人');
  }
  return [...new Set([...inDepts, ...named])].filter((user) => !user.disabled);
}

/**
 * Changes an existing inbox entry only; without one it does nothing.
 */
function activate({ world }: Call, group: Group, uid: string, active: boolean): void {
  const inbox = inboxOf(world, uid);
  const entry = inbox.find(group.id);
  if (entry) inbox.change(entry, { active });
}

/**
 * Returns the newcomers only, so that callers can announce just them. The limit is compared for
 * the whole batch before anybody is added: with 10 members and 5 users of whom 2 are inside, the
 * sum is 13.
 */
export function join(call: Call, group: Group, users: User[]): User[] {
  const news = users.filter((user) => !group.members.has(user.uid));
  if (group.members.size + news.length > MEMBER_LIMIT) {
    throw new Refusal('10005020', `群成员最多${MEMBER_LIMIT}人`);
  }
  for (const user of news) {
    setMember(group, user.uid, MEMBER, call.world.now());
    // Whichever way somebody gets in, his pending request is settled and must vanish from the list
    // in command 2024.
    requests.get(group)?.delete(user);
    activate(call, group, user.uid, true);
  }
  return news;
}

export function leave(call: Call, group: Group, uids: string[], how: keyof typeof QUITS): void {
  // Taken before the removals, so that the people who leave are told too.
  const told = [...group.members.keys()];
  for (const uid of uids) {
    removeMember(group, uid);
    activate(call, group, uid, false);
  }
  tell(call, group, 'left', { uids, quit_type: QUITS[how] }, told);
}

/**
 * Never returns: it stores the requests and throws the answer that they are pending. The map is
 * keyed by user, so asking again replaces the earlier kind, inviter and time instead of adding a
 * second entry.
 */
function wait(call: Call, group: Group, users: User[], kind: string, inviter?: User): never {
  const waiting = requests.get(group) ?? new Map<User, JoinRequest>();
  requests.set(group, waiting);
  for (const user of users) waiting.set(user, { kind, inviter, time: call.world.now() });
  throw new Refusal(WAITS, '申请已提交，请等待管理员验证');
}

const needsWord = ({ settings }: Group) => settings.validate === '1';
/**
 * Only '2' limits invitations to leaders; under '1' they are allowed but have to wait.
 */
const mayInvite = (group: Group, uid: string) =>
  group.settings.validate !== '2' || leads(group, uid);

export const commands: Commands = {
  '2024': (input, call) => {
    const group = ownGroup(call, input.group_id);
    if (!leads(group, call.me.uid)) throw notAllowed();
    // Spreading the map gives pairs of user and request, and a group without a queue gives an
    // empty list. A missing inviter is reported as '0' with an empty name.
    const waiting = [...(requests.get(group) ?? [])].map(([user, { kind, inviter, time }]) => {
      const fields = {
        id: group.id,
        validate_uid: user.uid,
        validate_name: user.name,
        join_type: kind,
        inviter_uid: inviter?.uid ?? '0',
        inviter_name: inviter?.name ?? '',
        create_time: String(time),
      };
      return { datas: items(REQUEST, text(input.mask), fields) };
    });
    return { validates: waiting };
  },
};

export const endpoints: Endpoints = {
  'im/group/addGroupMember': (input, call) => {
    const { me } = call;
    const group = ownGroup(call, input.group_id);
    const users = chosen(input, call);
    if (!mayInvite(group, me.uid)) throw new Refusal('10005020', '仅群主和管理员可邀请成员');
    // wait throws, so the lines below run only for leaders or in groups that need no approval.
    if (needsWord(group) && !leads(group, me.uid)) wait(call, group, users, INVITED, me);
    const news = join(call, group, users);
    if (news.length === 0) return {};
    tell(call, group, 'joined', { ...summary(group), uids: news.map(({ uid }) => uid) });
    say(call, group, 'invite', news);
  },

  'im/group/removeGroupMember': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const mine = Number(roleIn(group, call.me.uid));
    // Uids outside the group are ignored rather than refused. What remains must rank strictly
    // below the caller, so a list with himself in it is refused as a whole.
    const uids = texts(input.members).filter((uid) => group.members.has(uid));
    // Roles are numbered from the owner down, and nobody removes an equal.
    const isAbove = uids.every((uid) => Number(roleIn(group, uid)) > mine);
    if (!leads(group, call.me.uid) || !isAbove) throw notAllowed();
    leave(call, group, uids, 'removed');
    say(call, group, 'kick', usersOf(call, uids));
  },

  'im/group/quitGroup': (input, call) => {
    const group = ownGroup(call, input.group_id);
    // Leaving is closed to the owner until he has transferred the group, which would otherwise
    // have none.
    if (roleIn(group, call.me.uid) === OWNER) throw new Refusal('10005022', '群主需先转让群主');
    leave(call, group, [call.me.uid], 'left');
    say(call, group, 'leave');
  },

  /** Asks to join a group: by a member's invitation, or a public one of the own organisation. */
  'im/group/applyJoinGroup': (input, call) => {
    const { me, world } = call;
    const group = findGroup(call, input.group_id);
    if (group.members.has(me.uid)) return {};
    const named = world.users.get(text(input.inviter_uid));
    // The inviter must exist, belong to the group and be known to the caller. If any of these
    // fails he counts as absent, and the caller gets in only if the group is open to him.
    const inviter = named && group.members.has(named.uid) && knows(call, named) ? named : undefined;
    const isOpen = group.settings.isPublic === '1' && group.cid === me.cid;
    if (!inviter && !isOpen) throw notAllowed();
    // Judges the inviter's rank, not the applicant's, as it is the invitation that validate '2'
    // restricts.
    if (!mayInvite(group, inviter?.uid ?? '')) {
      throw new Refusal('10005020', '该群仅限群主或管理员邀请');
    }
    // Follows the refusals above, so that only requests a leader could grant enter the queue.
    if (needsWord(group)) wait(call, group, [me], APPLIED, inviter);
    join(call, group, [me]);
    tell(call, group, 'joined', { ...summary(group), uids: [me.uid] });
    say(call, group, inviter ? 'join' : 'search', [me]);
  },

  'im/group/getQrcode': (input, call) => {
    const group = ownGroup(call, input.group_id);
    return { datas: { qrcode_key: `${group.id}-${randomBytes(8).toString('hex')}` } };
  },
};
