/*
 * Answers searches over the messages a user can read, keeps whom he follows, and keeps the
 * messages he has put off for later. The searches filter what `readable` yields and shape the
 * result with `hits`. Follows and the later list are state of each user in the world. A handler
 * that alters them does so first and notifies the same user afterwards, so that the pushed count
 * or uid tells the new situation.
 */
import type { Call, Endpoints } from '../handler';
import { messageHit } from '../hits';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, text } from '../wire/fields';
import { followsOf } from '../world/follows';
import { compareIds } from '../world/ids';
import { isMentioned } from '../world/inbox';
import { type Later, laterOf } from '../world/keepings';
import { idFor } from '../world/messages';
import { type Found, readable } from '../world/reading';

/** Longest list that is answered whole. */
const RECENT = 100;
/**
 * In seconds, as it is subtracted from `world.now()`: 604800.
 */
const WEEK = 7 * 24 * 3600;

const FOLLOW = '11001';
const FOLLOWED = '110011';
const UNFOLLOWED = '110012';
const DEAL_LATER = '13101';
const DEAL_LATER_CHANGED = '131011';

/**
 * In these lists, each message has both `to_gid` and `to_uid`. The one that doesn't apply is "0".
 */
function hits({ world, me }: Call, found: Found[], total = found.length) {
  // The defaults are spread first, so that the field `messageHit` sets replaces its "0". In the
  // other order both would end as "0". A message of an application's conversation gets neither
  // field there and keeps both zeros.
  const nowhere = { to_gid: '0', to_uid: '0' };
  const list = found.map((one) => ({ ...nowhere, ...messageHit(world, me, one) }));
  return { datas: { hits: list, total: String(total) } };
}

function fromFollowed({ world, me }: Call): Found[] {
  const follows = followsOf(world, me.uid);
  return readable(world, me.uid).filter(({ message }) => follows.has(message.from));
}

const open = (list: Later[]) => list.filter((item) => !item.done);

/**
 * To be called after the list was altered, since the number of open items is counted here afresh.
 */
function laterChanged(call: Call): void {
  const undo = open(laterOf(call.world, call.me.uid).list).length;
  const content = { event: DEAL_LATER_CHANGED, datas: { undo: String(undo) } };
  notify(call, call.me.uid, DEAL_LATER, content);
}

/**
 * Returns the stored item itself, not a copy: 'dealLater/done' writes into it, and
 * 'dealLater/remove' finds it in the list by identity.
 */
function findLater({ world, me }: Call, input: Fields): Later {
  const found = laterOf(world, me.uid).list.find((item) => item.deal_id === text(input.deal_id));
  if (!found) throw new Refusal('10008001', '该记录不存在');
  return found;
}

/**
 * `isReminded` is taken out under the name `_` so that the rest doesn't carry it to the client.
 * `done` becomes `status`, in the same codes by which 'dealLater/list' filters.
 */
const laterRecord = ({ done, update_at, remind_at, isReminded: _, ...item }: Later): Fields => ({
  ...item,
  status: done ? '1' : '0',
  update_at: String(update_at),
  remind_at: String(remind_at),
});

function follow(call: Call, input: Fields, isOn: boolean): void {
  const { world, me } = call;
  const uid = text(input.target_uid);
  if (!world.users.has(uid)) throw new Refusal('10003012', '用户不存在');
  const follows = followsOf(world, me.uid);
  // Read before the entry is deleted: a cancel that names no `target_cid` still tells the devices
  // the one kept with the follow. If nothing was kept either, it is empty.
  const cid = text(input.target_cid) || (follows.get(uid) ?? '');
  if (isOn) follows.set(uid, cid);
  else follows.delete(uid);
  const event = isOn ? FOLLOWED : UNFOLLOWED;
  notify(call, me.uid, FOLLOW, { event, datas: { uid, cid } });
}

export const endpoints: Endpoints = {
  'search/message/atme': (_input, call) => {
    const { world, me } = call;
    const found = readable(world, me.uid).filter(
      ({ message }) => message.from !== me.uid && isMentioned(message, me.uid),
    );
    // The list is cut, the total is not: of 250 mentions, 100 are answered with a total of "250".
    return hits(call, found.slice(0, RECENT), found.length);
  },

  'search/message/atOthers': (_input, call) => {
    const found = readable(call.world, call.me.uid).filter(
      ({ message }) => message.from === call.me.uid && message.mentions.length > 0,
    );
    return hits(call, found.slice(0, RECENT), found.length);
  },

  'search/message/follow': (input, call) => {
    const found = fromFollowed(call);
    const after = text(input.search_after);
    // Without `search_after` this is the first page. With it, only ids that compare lower than the
    // last one seen remain, so messages that arrive between two pages don't shift the next one.
    const rest = found.filter(({ message }) => !after || compareIds(message.id, after) < 0);
    // The total counts all messages of followed people, not just those left after `search_after`.
    return hits(call, rest.slice(0, number(input.size, 20)), found.length);
  },

  'search/message/convLastFollow': (_input, call) => {
    // A `Map` built from pairs keeps the last value of a repeated key. After the reversal that is
    // the message `readable` had put first in its conversation. `reverse` works in place, which is
    // harmless here because `filter` in `fromFollowed` has made a new array.
    const newest = new Map(
      fromFollowed(call)
        .reverse()
        .map((found) => [idFor(found.conversation, call.me.uid), found]),
    );
    return hits(call, [...newest.values()]);
  },

  'search/message/emojiReaction': (_input, call) => {
    const { world, me } = call;
    const found = readable(world, me.uid).filter(({ message }) => {
      // The time of the last change counts, not that of sending, so an old message is found again
      // when it was changed within the week.
      if (message.from !== me.uid || message.changed < world.now() - WEEK) return false;
      const { reactions } = nested(message.body);
      return Array.isArray(reactions) && reactions.length > 0;
    });
    return hits(call, found.slice(0, RECENT), found.length);
  },

  'gointerface/client/follow/list': (_input, { world, me }) => {
    const list = [...followsOf(world, me.uid)].map(([uid, cid]) => ({ uid, cid }));
    return { datas: { list } };
  },
  'gointerface/client/follow/set': (input, call) => {
    follow(call, input, true);
  },
  'gointerface/client/follow/cancel': (input, call) => {
    follow(call, input, false);
  },

  'dealLater/count': (_input, { world, me }) => ({
    count: String(open(laterOf(world, me.uid).list).length),
  }),

  /** Newest first; `order_id` is where the next page begins. */
  'dealLater/list': (input, { world, me }) => {
    const status = text(input.status);
    // "2" takes all, "1" the finished ones, and anything else, also an empty status, the open
    // ones.
    const wanted = laterOf(world, me.uid).list.filter(
      (item) => status === '2' || item.done === (status === '1'),
    );
    // `order_id` is a position in the reversed list. With 45 items and a page size of 20, position
    // 20 answers items 20 to 39 and "40" as the next. Position 40 answers the last five and "0",
    // which ends the paging.
    const begin = number(input.order_id);
    const end = begin + number(input.page_size, 20);
    return {
      datas: wanted.toReversed().slice(begin, end).map(laterRecord),
      next_order_id: end < wanted.length ? String(end) : '0',
    };
  },

  'dealLater/add': (input, call) => {
    const later = laterOf(call.world, call.me.uid);
    // Ids come from a counter and not from the length of the list, so that an id isn't given again
    // after a removal.
    later.last += 1;
    const item = {
      deal_id: String(later.last),
      conv_id: text(input.conv_id),
      conv_type: text(input.conv_type),
      msg: nested(input.msg),
      done: false,
      update_at: call.world.now(),
      remind_at: number(input.remind_at),
    };
    later.list.push(item);
    laterChanged(call);
    return { datas: laterRecord(item) };
  },

  'dealLater/done': (input, call) => {
    Object.assign(findLater(call, input), { done: true, update_at: call.world.now() });
    laterChanged(call);
  },

  'dealLater/complete': (_input, call) => {
    // `open` makes a new array of the same objects, so setting `done` here reaches the stored
    // items.
    for (const item of open(laterOf(call.world, call.me.uid).list)) item.done = true;
    laterChanged(call);
  },

  'dealLater/remove': (input, call) => {
    const item = findLater(call, input);
    const later = laterOf(call.world, call.me.uid);
    later.list = later.list.filter((other) => other !== item);
    laterChanged(call);
  },

  'dealLater/removeall': (input, call) => {
    const later = laterOf(call.world, call.me.uid);
    // With status "1" the finished items go and the open ones stay; with "0" it is the reverse.
    later.list = later.list.filter((item) => item.done !== (text(input.status) === '1'));
    laterChanged(call);
  },
};
