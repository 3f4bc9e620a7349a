import type { Fields } from '../wire/fields';
import { nested } from '../wire/fields';
import { idFor, type Message } from './messages';
import { perUser } from './per-user';
import type { Found } from './reading';
import type { User, World } from './world';

/** What users keep of messages, for themselves alone. */

export interface Favourite extends Fields {
  collect_id: string;
  msgs: Fields[];
}

/** Newest first. */
export const favouritesOf = perUser(() => ({ last: 0, list: [] as Favourite[] }), 'favourites');

export interface Later {
  deal_id: string;
  conv_id: string;
  conv_type: string;
  msg: Fields;
  done: boolean;
  update_at: number;
  remind_at: number;
  isReminded?: boolean;
}

/** Messages to come back to, oldest first. */
export const laterOf = perUser(() => ({ last: 0, list: [] as Later[] }), 'later');

/** Names that a user gives others for himself. */
export const aliasesOf = perUser(
  () => new Map<string, { alias: string; description: string }>(),
  'aliases',
);

/** What users have changed of their own records. */
export const changesOf = perUser((): Partial<User> => ({}), 'profile');

export function changeUser(world: World, user: User, changes: Partial<User>): void {
  Object.assign(user, changes);
  Object.assign(changesOf(world, user.uid), changes);
}

/** A message as clients hand it in to be kept. */
function kept({ id, clientId, from, type, time, body }: Message): Fields {
  const { dt, r, u } = nested(body);
  return {
    sender_cid: nested(u).cid,
    sender_uid: from,
    msg_srv_id: id,
    msg_cli_id: clientId,
    msg_type: type,
    msg_time: String(time),
    msg_summary: '',
    msg_content: Buffer.from(JSON.stringify({ dt, r, u })).toString('base64'),
  };
}

export const favouriteFrom = (
  collect_id: string,
  found: Found,
  uid: string,
  time: number,
): Favourite => ({
  collect_id,
  object_id: idFor(found.conversation, uid),
  object_type: found.conversation.kind,
  tm_update: String(time),
  msgs: [kept(found.message)],
});

export const laterFrom = (
  deal_id: string,
  { conversation, message }: Found,
  uid: string,
  done: boolean,
): Later => ({
  deal_id,
  conv_id: idFor(conversation, uid),
  conv_type: conversation.kind,
  msg: kept(message),
  done,
  update_at: message.time + 300,
  remind_at: 0,
});
