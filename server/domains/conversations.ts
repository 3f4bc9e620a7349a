/*
 * Turns the entries of a user's inbox into records for clients, and applies clients' changes to
 * them. Reading goes by version: a client names the version it holds and gets the next page of
 * changed entries. Changes go through `inbox.change`, and afterwards the user's devices are told.
 * The numbered commands work on entries that exist, while `im/session/update` opens one where
 * needed.
 */
import { enter } from '../access';
import { messageRecord } from '../delivery';
import type { Call, Commands, Endpoints } from '../handler';
import { notify, tellOtherDevices } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, number, text } from '../wire/fields';
import { changesSince, type Entry, inboxOf } from '../world/inbox';
import { APP, GROUP, SINGLE } from '../world/messages';
import type { World } from '../world/world';

const PINNED = 1;
const MUTED = 2;
const DELETED = '3';
const INACTIVE = '2';
const SETTINGS_CHANGED = '1002';

/** What `update_mask` names. */
const EXPLICIT_FLAG = 1;
const UNREAD = 2;
const ACTIVE = 8;

/**
 * The newest message that the user may see. After he has left a group, its new messages don't
 * count.
 */
const newestFor = (uid: string, { conversation }: Entry) =>
  conversation.messages.findLast(({ from, audience }) => from === uid || audience.includes(uid));

/** The kind of conversation that an id alone stands for. */
function kindOf({ groups, apps }: World, id: string): string {
  // Groups are looked up before apps, and an id that is neither counts as a single conversation,
  // so an unknown id is not noticed here.
  if (groups.has(id)) return GROUP;
  return apps.has(id) ? APP : SINGLE;
}

/**
 * `pinned` is both a switch and a time: 0 means not pinned, anything else is when it was pinned.
 * The switches share one number in `setting`, so pinned and muted together give 1 | 2 = '3'.
 */
function record(entry: Entry, { me }: Call): Fields {
  const { conversation, id, deleted } = entry;
  const newest = newestFor(me.uid, entry);
  return {
    conversation_id: id,
    conversation_type: conversation.kind,
    msg: newest ? [messageRecord(conversation, newest, me.uid)] : [],
    explicit_flag: String(entry.flags),
    setting: String((entry.pinned ? PINNED : 0) | (entry.muted ? MUTED : 0)),
    unread_msg_num: String(entry.unread),
    update_time: String(entry.updated),
    top_time: String(entry.pinned),
    delta_flag: deleted ? DELETED : '1',
    active_flag: entry.active ? '1' : INACTIVE,
  };
}

const settings = (entry: Entry) => ({
  chat_id: entry.id,
  sticky: entry.pinned ? '1' : '0',
  sticky_tm: String(entry.pinned),
  msg_setting: entry.muted ? '1' : '0',
});

export const commands: Commands = {
  /** Changes since a version, in pages: clients ask on until a page is empty. */
  '10006': (input, call) => {
    const inbox = inboxOf(call.world, call.me.uid);
    const held = text(input.cli_conversation_uc);
    // A client that names no version has nothing to delete, so deleted entries are left out for
    // it. This must come before the cut: a page emptied by the filter would make the client stop
    // asking too early.
    const changes = changesSince(inbox, number(held))
      .filter((entry) => held || !entry.deleted)
      .slice(0, number(input.limit, 500));
    // Taken over the whole inbox, not just this page. An entry without a visible message counts as
    // '0'.
    const newest = inbox.entries.map((entry) => newestFor(call.me.uid, entry)?.id ?? '0');
    // Compared as BigInt, because as texts '9' would beat '10', and as plain numbers long ids
    // would lose digits.
    const highest = newest.reduce((high, id) => (BigInt(id) > high ? BigInt(id) : high), 0n);
    // The version of the last entry on the page is where the next request goes on, which relies on
    // `changesSince` giving entries in order of version. An empty page answers with the inbox's
    // own version.
    return {
      msg_conversation_info: changes.map((entry) => record(entry, call)),
      srv_sesion_uc: String(changes.at(-1)?.version ?? inbox.version),
      srv_max_msg_id: String(highest),
    };
  },

  '10007': (input, call) => {
    const inbox = inboxOf(call.world, call.me.uid);
    const entry = inbox.find(text(input.conversation_id));
    // With the flag, the id doesn't matter. Without it, an unknown id leaves an empty list, and
    // the command succeeds without doing anything.
    const gone = text(input.del_all_flag) === '1' ? inbox.entries : entry ? [entry] : [];
    for (const each of gone) {
      inbox.change(each, { deleted: true, unread: 0, flags: 0, pinned: 0 });
      tellOtherDevices(call, each.conversation.kind, each.id);
    }
  },

  '10016': (input, call) => {
    const entry = inboxOf(call.world, call.me.uid).find(text(input.peer_id));
    if (!entry) throw new Refusal('99', 'db record is not exist.');
    return { info: { ...record(entry, call), sticky_tm: String(entry.pinned) } };
  },

  '10018': (input, call) => {
    const { world, me } = call;
    const inbox = inboxOf(world, me.uid);
    const entry = inbox.find(text(input.conversation_id));
    if (!entry) throw new Refusal('99', 'db record is not exist.');
    // Only fields whose bit is set are changed, even if others are sent. A mask of 10 is 2 + 8:
    // unread and active change, while 10 & 1 is 0, and spreading 0 adds no flags.
    const mask = number(input.update_mask);
    inbox.change(entry, {
      ...(mask & EXPLICIT_FLAG && { flags: number(input.explicit_flag) }),
      ...(mask & UNREAD && { unread: number(input.unread_msg_num) }),
      ...(mask & ACTIVE && { active: text(input.active_flag) !== INACTIVE }),
    });
    tellOtherDevices(call, entry.conversation.kind, entry.id);
    return { update_mask: String(mask) };
  },
};

export const endpoints: Endpoints = {
  'im/session/update': (input, call) => {
    const { world, me } = call;
    const id = text(input.chat_id);
    const inbox = inboxOf(world, me.uid);
    // `enter` runs before `open`, so if it throws, no entry is made. Opening instead of finding
    // lets a user pin or mute a conversation that his inbox doesn't hold yet.
    const entry = inbox.open(enter(call, kindOf(world, id), id), world.now());
    const sticky = text(input.sticky);
    const muted = text(input.msg_setting);
    // A setting that isn't sent stays as it is. Pinning again renews the time; any text other than
    // '1' unpins or unmutes.
    inbox.change(entry, {
      ...(sticky && { pinned: sticky === '1' ? world.now() : 0 }),
      ...(muted && { muted: muted === '1' }),
    });
    notify(call, me.uid, SETTINGS_CHANGED, settings(entry));
  },

  'im/session/info': (input, { world, me }) => {
    const entry = inboxOf(world, me.uid).find(text(input.chat_id));
    if (!entry) throw new Refusal('10000027', '会话不存在');
    return { datas: settings(entry) };
  },

  'im/bot/report': () => ({}),
};
