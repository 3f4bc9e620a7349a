/*
 * Handles the life of a group: creation, dismissal, roles, membership, rules, notice and avatar,
 * and lists those who wait to join. Handlers generally look up the group, check the caller's role,
 * change the group object in place and then spread the news. News takes two paths: tell sends a
 * GROUP_CHANGED notice to chosen uids, and say delivers a tips message into the conversation.
 * Pending requests live beside the groups in a WeakMap, which wait fills and command 2024 reads.
 */
import { randomBytes } from 'node:crypto';
import { deliver } from '../delivery';
import type { Call, Commands, Endpoints } from '../handler';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, text, texts } from '../wire/fields';
import { bits, items } from '../wire/items';
import { senderOf, tips } from '../world/body';
import { membersBelow } from '../world/directory';
import {
  DEFAULT_SETTINGS,
  DEPARTMENT_GROUP,
  type Group,
  type GroupSettings,
  INTERNAL_GROUP,
  leads,
  MANAGER,
  MEMBER,
  MEMBER_LIMIT,
  OWNER,
  ownerOf,
  removeMember,
  roleIn,
  setMember,
} from '../world/groups';
import { cloudId } from '../world/ids';
import { inboxOf } from '../world/inbox';
import { inGroup, type Message, TIPS } from '../world/messages';
import type { User } from '../world/world';
import { keepWhole } from './files';
import { findGroup, groupRecord, ownGroup } from './groups';

/**
 * The one notice code that tell uses; the event inside the notice says what happened.
 */
const GROUP_CHANGED = '1001';

/** What may happen to a group, as its members' devices hear of it. */
const CREATED = '10011';
const NEW_OWNER = '10012';
const REVISED = '10013';
const NEW_ROLE = '10014';
const LEFT = '10015';
const JOINED = '10016';

/** Why somebody is no longer a member. */
const REMOVED = '1';
const DISMISSED = '2';
const QUIT = '3';

/**
 * Goes out after a join request has been stored, so this code means "pending" and not "rejected".
 */
const WAITS = '10005009';

const notAllowed = () => new Refusal('10005003', '没有权限进行该操作');

/**
 * One pending entry. The handlers store kind '105' for people whom a member wants to add, and
 * '117' for a user who applies himself.
 */
interface JoinRequest {
  user: User;
  /** "i" for an invitation, "u" for a scanned code. */
  kind: string;
  /**
   * Undefined when the applicant names no known user. Command 2024 then reports the uid '0' and an
   * empty name.
   */
  inviter: User | undefined;
  time: number;
}

/** Requests to join that wait for a manager, and the keys of QR codes. */
const requests = new WeakMap<Group, JoinRequest[]>();

/**
 * The names match the keys of the object that command 2024 builds, as items receives both. A new
 * field has to be added in both places.
 */
const REQUEST = bits([
  'id',
  'validate_uid',
  'validate_name',
  'join_type',
  'inviter_uid',
  'inviter_name',
  'create_time',
]);

const userOf = (call: Call, uid: string) => call.world.users.get(uid);
/**
 * A type guard, so that filter(present) turns a list of User | undefined into a list of User.
 */
const present = <Value>(value: Value | undefined): value is Value => value !== undefined;

/**
 * Notifies exactly the uids it is given, whether or not they are members. leave depends on this to
 * reach people it has just removed.
 */
function tell(call: Call, uids: Iterable<string>, event: string, datas: Fields): void {
  for (const uid of uids) notify(call, uid, GROUP_CHANGED, { event, datas });
}

/**
 * Reads the group as it is at the moment of the call, so call it after the change: once a third
 * member has joined, member_count is "3".
 */
const summary = (group: Group): Fields => ({
  group_id: group.id,
  name: group.name,
  icon: group.icon,
  type: group.type,
  member_count: String(group.members.size),
  history_setting: group.settings.history,
  display_dept_setting: group.settings.displayDept,
  validate_setting: group.settings.validate,
  public_group: group.settings.isPublic,
});

/** A line in the conversation that says what happened. */
function say(call: Call, group: Group, event: string, others: User[] = [], notify = ''): Message {
  // Here notify is the string parameter, which hides the imported function of the same name. It
  // carries the new name, notice or setting value, while others holds the people the line is
  // about. The returned message lets a handler report its id.
  const body = tips(event, senderOf(call.me), others, call.world.now(), notify);
  return deliver(call, inGroup(call.world, group.id), { from: call.me.uid, type: TIPS, body });
}

/** People named one by one, and everybody in the departments named. */
function chosen(input: Fields, call: Call): User[] {
  const { world, me } = call;
  const inDepts = texts(input.dids).flatMap((id) => membersBelow(world, me.cid, id));
  const named = texts(input.members).map((uid) => userOf(call, uid));
  // The Set drops a user who was both named and found in a department, comparing by object
  // identity. Unknown uids and disabled users fall out silently, so the result may be empty.
  return [...new Set([...inDepts, ...named.filter(present)])].filter((user) => !user.disabled);
}

/**
 * Adds the users who are not yet members and returns just those, so that callers announce nobody
 * twice. The limit is checked for the whole batch before the first one is added, so a refusal
 * changes nothing. With 3 members and 4 users of whom 1 is already inside, 3 + 3 = 6 is compared;
 * reaching the limit exactly is allowed.
 */
function join(call: Call, group: Group, users: User[]): User[] {
  const news = users.filter((user) => !group.members.has(user.uid));
  if (group.members.size + news.length > MEMBER_LIMIT) {
    throw new Refusal('10005020', `群成员最多${MEMBER_LIMIT}人`);
  }
  for (const user of news) {
    setMember(group, user.uid, MEMBER, call.world.now());
    const inbox = inboxOf(call.world, user.uid);
    const entry = inbox.find(group.id);
    // An entry that is already in the inbox is made active again; none is created here.
    if (entry) inbox.change(entry, { active: true });
  }
  return news;
}

/**
 * Checks no rights, so each caller must do that first. It sends the device notice itself, but the
 * line in the conversation is left to the handler.
 */
function leave(call: Call, group: Group, uids: string[], reason: string): void {
  // Copied before anybody is removed, so those who leave hear of it as well as those who stay.
  const told = [...group.members.keys()];
  for (const uid of uids) {
    removeMember(group, uid);
    const inbox = inboxOf(call.world, uid);
    const entry = inbox.find(group.id);
    if (entry) inbox.change(entry, { active: false });
  }
  tell(call, told, LEFT, { group_id: group.id, name: group.name, uids, quit_type: reason });
}

function setOwner(call: Call, group: Group, next: User): void {
  const now = call.world.now();
  // The old owner steps down first, because ownerOf has to find him while he is the only one with
  // the role. The same time is used for both changes.
  setMember(group, ownerOf(group), MEMBER, now);
  setMember(group, next.uid, OWNER, now);
  tell(call, group.members.keys(), NEW_OWNER, {
    group_id: group.id,
    name: group.name,
    host_uid: next.uid,
    host_cid: next.cid,
    host_name: next.name,
  });
}

/**
 * Reserved for the owner, who is filtered out of the list himself and so keeps his role. People
 * outside the group are skipped. Each changed member gets his own device notice, and the rest
 * learn of it from the line in the conversation.
 */
function setRole(call: Call, input: Fields, uids: string[], role: string, event: string): void {
  const group = ownGroup(call, input.group_id);
  if (roleIn(group, call.me.uid) !== OWNER) throw notAllowed();
  const changed = uids.filter((uid) => group.members.has(uid) && uid !== call.me.uid);
  for (const uid of changed) {
    setMember(group, uid, role, call.world.now());
    tell(call, [uid], NEW_ROLE, { group_id: group.id, name: group.name, user_type: role });
  }
  say(call, group, event, changed.map((uid) => userOf(call, uid)).filter(present));
}

/** Request fields that set a rule of the group, each with the line that tells the members. */
const RULES: Record<string, [keyof GroupSettings, tip: string]> = {
  history_setting: ['history', ''],
  validate_setting: ['validate', 'updateValidate'],
  at_all_setting: ['atAll', 'updateAtAll'],
  display_dept_setting: ['displayDept', ''],
  update_group_only: ['updateOnly', 'updateGroupOnly'],
  public_group: ['isPublic', 'publicGroup'],
};

/**
 * Has to run after the change, since the summary it sends is read from the group. It also moves
 * infoVersion up by one and sets the time of the update.
 */
function revised(call: Call, group: Group): void {
  group.infoVersion += 1;
  group.updated = call.world.now();
  tell(call, group.members.keys(), REVISED, summary(group));
}

/**
 * Any member may rename the group unless updateOnly is '1', which leaves it to the leaders. The
 * avatar follows the same rule.
 */
const mayRename = (group: Group, uid: string) =>
  group.settings.updateOnly !== '1' || leads(group, uid);

/** New groups get the names of their first members. */
const firstNames = (users: User[]) =>
  users
    .slice(0, 4)
    .map((user) => user.name)
    .join('、');

export const commands: Commands = {
  '2024': (input, call) => {
    const group = ownGroup(call, input.group_id);
    if (!leads(group, call.me.uid)) throw notAllowed();
    // A group that nobody has asked to join gives an empty list. Entries come in the order in
    // which wait appended them.
    const waiting = (requests.get(group) ?? []).map(({ user, kind, inviter, time }) => {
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

/**
 * Only the value '2' reserves invitations to leaders. Under '1' an invitation is allowed here, and
 * the handlers then send it on to wait.
 */
function mayInvite(group: Group, uid: string): boolean {
  return group.settings.validate !== '2' || leads(group, uid);
}

/**
 * Stores the requests and then throws, so it never returns and a handler that calls it goes no
 * further. The throw does not undo the stored entries; it only carries the answer that the request
 * is pending.
 */
function wait(call: Call, group: Group, users: User[], kind: string, inviter?: User): never {
  const waiting = requests.get(group) ?? [];
  const time = call.world.now();
  requests.set(group, [...waiting, ...users.map((user) => ({ user, kind, inviter, time }))]);
  throw new Refusal(WAITS, '申请已提交，请等待管理员验证');
}

export const endpoints: Endpoints = {
  'im/group/createGroup': (input, call) => {
    const { world, me } = call;
    // The caller is taken out because he is added separately as the owner, and a group of himself
    // alone is refused.
    const others = chosen(input, call).filter((user) => user !== me);
    if (others.length === 0) throw new Refusal('10005002', '请选择群成员');
    const dept = text(input.did);
    const cloud = world.corps.get(me.cid)?.cloud ?? 0;
    const now = world.now();
    // A given department makes it a department group, otherwise it is an internal one. The id
    // counts on from the stored groups: with 5 of them, cloudId gets 100_005. An empty name after
    // trimming falls back to the first four names, the creator's first.
    const group: Group = {
      id: cloudId(cloud, 100_000 + world.groups.size),
      cid: me.cid,
      type: dept ? DEPARTMENT_GROUP : INTERNAL_GROUP,
      dept,
      name: text(input.name).trim() || firstNames([me, ...others]),
      icon: '',
      announce: text(input.announce),
      members: new Map(),
      left: new Map(),
      settings: {
        ...DEFAULT_SETTINGS,
        history: text(input.history_setting) || DEFAULT_SETTINGS.history,
        validate: text(input.validate_setting) || DEFAULT_SETTINGS.validate,
      },
      memberVersion: 0,
      infoVersion: 1,
      created: now,
      updated: now,
      dismissed: false,
    };
    setMember(group, me.uid, OWNER, now);
    join(call, group, others);
    // join may throw over the member limit, so the group enters the world only after it has
    // succeeded.
    world.groups.set(group.id, group);
    tell(call, group.members.keys(), CREATED, summary(group));
    say(call, group, 'create', others);
    return { datas: groupRecord(call, group) };
  },

  'im/group/dismissGroup': (input, call) => {
    const group = ownGroup(call, input.group_id);
    if (roleIn(group, call.me.uid) !== OWNER) throw notAllowed();
    // Everybody leaves before the flag is set, and leave tells them all with the reason DISMISSED.
    leave(call, group, [...group.members.keys()], DISMISSED);
    group.dismissed = true;
  },

  'im/group/transferGroup': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const next = userOf(call, text(input.owner_uid));
    if (roleIn(group, call.me.uid) !== OWNER) throw notAllowed();
    // An unknown user and one outside the group get the same refusal, before the ownership is
    // touched.
    if (!next || !group.members.has(next.uid)) throw new Refusal('10005006', '对方不是群成员');
    setOwner(call, group, next);
    say(call, group, 'transferOwner', [next]);
    // Comes after the transfer line, which is thus sent while the caller is still a member.
    if (text(input.quit) === '1') leave(call, group, [call.me.uid], QUIT);
  },

  'im/group/setGroupManager': (input, call) => {
    setRole(call, input, texts(input.manager_uids), MANAGER, 'addManager');
  },

  'im/group/unsetGroupManager': (input, call) => {
    setRole(call, input, texts(input.unset_manager_uids), MEMBER, 'removeManager');
  },

  'im/group/uploadGroupAvatar': async (input, call) => {
    const group = ownGroup(call, input.group_id);
    // Checked before the upload is kept. The icon is set only once keepWhole has resolved, so a
    // failed upload leaves the group as it was.
    if (!mayRename(group, call.me.uid)) throw notAllowed();
    const { fid } = await keepWhole(call);
    group.icon = fid;
    revised(call, group);
    say(call, group, 'updateIcon');
    return { fid };
  },

  'im/group/addGroupMember': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const users = chosen(input, call);
    if (!mayInvite(group, call.me.uid)) throw new Refusal('10005020', '仅群主和管理员可邀请成员');
    // Under validate '1' an ordinary member's invitation ends here, as wait throws and join is not
    // reached. A leader passes straight on to join.
    if (group.settings.validate === '1' && !leads(group, call.me.uid)) {
      wait(call, group, users, '105', call.me);
    }
    const news = join(call, group, users);
    // Everybody named was a member already; that counts as success, without any news.
    if (news.length === 0) return {};
    const uids = news.map((user) => user.uid);
    tell(call, group.members.keys(), JOINED, { ...summary(group), uids });
    say(call, group, 'invite', news);
  },

  'im/group/removeGroupMember': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const mine = Number(roleIn(group, call.me.uid));
    // People outside the group are dropped first, so roles are compared for members only. The
    // comparison is strict and covers the whole list: one equal, or the caller himself, is enough
    // to refuse them all.
    const uids = texts(input.members).filter((uid) => group.members.has(uid));
    // Roles are numbered from the owner down, and nobody removes an equal.
    const allowed =
      leads(group, call.me.uid) && uids.every((uid) => Number(roleIn(group, uid)) > mine);
    if (!allowed) throw notAllowed();
    leave(call, group, uids, REMOVED);
    say(call, group, 'kick', uids.map((uid) => userOf(call, uid)).filter(present));
  },

  'im/group/quitGroup': (input, call) => {
    const group = ownGroup(call, input.group_id);
    // The owner has to transfer the group first, so that it is not left without one.
    if (roleIn(group, call.me.uid) === OWNER) throw new Refusal('10005022', '群主需先转让群主');
    leave(call, group, [call.me.uid], QUIT);
    say(call, group, 'leave');
  },

  'im/group/applyJoinGroup': (input, call) => {
    const { me } = call;
    const group = findGroup(call, input.group_id);
    const inviter = userOf(call, text(input.inviter_uid));
    // An inviter counts only while he is a member himself. Without one, the group must be public
    // and belong to the caller's organisation.
    const isInvited = inviter !== undefined && group.members.has(inviter.uid);
    if (group.members.has(me.uid)) return {};
    if (!isInvited && (group.settings.isPublic !== '1' || group.cid !== me.cid)) throw notAllowed();
    // Under validate '2' it is the inviter who must be a leader, not the applicant.
    if (!mayInvite(group, inviter?.uid ?? ''))
      throw new Refusal('10005020', '该群仅限群主或管理员邀请');
    if (group.settings.validate === '1') wait(call, group, [me], '117', inviter);
    join(call, group, [me]);
    tell(call, group.members.keys(), JOINED, { ...summary(group), uids: [me.uid] });
    say(call, group, isInvited ? 'join' : 'search', [me]);
  },

  'im/group/updateMemberGroupInfo': (input, call) => {
    const group = ownGroup(call, input.group_id);
    const isLeader = leads(group, call.me.uid);
    const name = text(input.name).trim();
    // A rule counts as requested only if its text is not empty, so an empty value leaves the
    // setting alone. The notice works differently: its mere presence counts, and an empty string
    // clears it.
    const rules = Object.entries(RULES).filter(([field]) => text(input[field]) !== '');
    const hasNotice = input.announce !== undefined;
    // All rights are checked before the first change, so a request that mixes a permitted name
    // with a forbidden rule changes nothing. Renaming follows mayRename, while the notice and the
    // rules need a leader.
    if (
      (name && !mayRename(group, call.me.uid)) ||
      ((hasNotice || rules.length > 0) && !isLeader)
    ) {
      throw notAllowed();
    }
    // Keeps the last message about the name or the notice. If both change, the notice's id is
    // returned; if only rules change, the id is ''.
    let told: Message | undefined;
    if (name) {
      group.name = name;
      told = say(call, group, 'updateName', [], name);
    }
    if (hasNotice) {
      group.announce = text(input.announce);
      told = say(call, group, 'updateAnnounce', [], group.announce);
    }
    for (const [field, [setting, event]] of rules) {
      // Set before the line is sent, which reads the new value back from the settings. Rules with
      // an empty event change without a line.
      group.settings[setting] = text(input[field]);
      if (event) say(call, group, event, [], group.settings[setting]);
    }
    // Runs once per request: a new name, a new notice and two rules together raise infoVersion
    // from 7 to 8.
    revised(call, group);
    return { datas: { group_id: group.id, tips_srv_msg_id: told?.id ?? '' } };
  },

  'im/group/getQrcode': (input, call) => {
    const group = ownGroup(call, input.group_id);
    // Eight random bytes become 16 hex digits behind the group's id.
    return { datas: { qrcode_key: `${group.id}-${randomBytes(8).toString('hex')}` } };
  },
};
