/*
 * Makes known what happens to a group, in two separate ways: `tell` notifies users' devices of an
 * event, and `say` delivers a line into the group's conversation. Neither calls the other, so a
 * change that needs both takes two calls.
 */
import { deliver } from './delivery';
import type { Call } from './handler';
import { notify } from './notices';
import type { Fields } from './wire/fields';
import { senderOf, tips } from './world/body';
import type { Group } from './world/groups';
import { inGroup, type Message, TIPS } from './world/messages';
import type { User } from './world/world';

const GROUP_CHANGED = '1001';

/** What may happen to a group, as its members' devices hear of it. */
const EVENTS = {
  created: '10011',
  newOwner: '10012',
  revised: '10013',
  newRole: '10014',
  left: '10015',
  joined: '10016',
};

/**
 * The default for `uids` is read at the time of the call. Somebody already taken out of
 * `group.members` hears nothing unless he is passed explicitly. `fields` are spread last and may
 * replace the id or name.
 */
export function tell(
  call: Call,
  group: Group,
  event: keyof typeof EVENTS,
  fields: Fields = {},
  uids: Iterable<string> = group.members.keys(),
): void {
  const datas = { group_id: group.id, name: group.name, ...fields };
  for (const uid of uids) notify(call, uid, GROUP_CHANGED, { event: EVENTS[event], datas });
}

export const summary = (group: Group): Fields => ({
  icon: group.icon,
  type: group.type,
  member_count: String(group.members.size),
  history_setting: group.settings.history,
  display_dept_setting: group.settings.displayDept,
  validate_setting: group.settings.validate,
  public_group: group.settings.isPublic,
});

/** A line in the conversation that says what happened. */
export function say(
  call: Call,
  group: Group,
  event: string,
  others: User[] = [],
  detail = '',
): Message {
  const body = tips(event, senderOf(call.me), others, call.world.now(), detail);
  return deliver(call, inGroup(call.world, group.id), { from: call.me.uid, type: TIPS, body });
}
