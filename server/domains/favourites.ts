/*
 * Keeps each user's favourites and reminders. Favourites are stored newest first, with copies of
 * the messages they were made from, and can be paged through or searched by word and type.
 * Reminders are loose records: whatever fields a client sends are kept, apart from those of the
 * request itself. Both kinds are numbered by a counter for each user, and the many reminder
 * endpoints share one function for changing and one for reading.
 */
import type { Call, Endpoints } from '../handler';
import { keywordOf, matches, page, wordsOf } from '../hits';
import { Refusal } from '../wire/answer';
import { type Fields, number, records, text, texts } from '../wire/fields';
import { type Favourite, favouritesOf } from '../world/keepings';
import { perUser } from '../world/per-user';

/**
 * Refuses if the id is unknown, so callers can rely on a favourite. It is the stored object
 * itself, which lets `collection/remove` compare by identity.
 */
function find({ world, me }: Call, input: Fields): Favourite {
  const id = text(input.collect_id);
  const found = favouritesOf(world, me.uid).list.find((one) => one.collect_id === id);
  if (!found) throw new Refusal('10008101', '收藏不存在');
  return found;
}

/**
 * Message bodies are kept in base64 and must be decoded before words can be looked for.
 */
const bodyOf = (message: Fields) =>
  Buffer.from(text(message.msg_content), 'base64').toString('utf8');

function holds({ msgs }: Favourite, keyword: string, types: string[]): boolean {
  // One message must meet both conditions: a keyword in a text and a wanted type on a picture
  // beside it don't make a match. An empty keyword or list of types sets no condition.
  return msgs.some(
    (message) =>
      (!keyword || matches(keyword, wordsOf(bodyOf(message)))) &&
      (types.length === 0 || types.includes(text(message.msg_type))),
  );
}

interface Reminder extends Fields {
  rid: string;
}

/**
 * `last` only grows, so ids aren't used twice: after 1, 2, 3, with 3 deleted, the next is 4.
 */
const remindersOf = perUser(() => ({ last: 0, list: [] as Reminder[] }), 'reminders');

/**
 * Without ids, all of the user's reminders are chosen, for changes as well as for reading. These
 * are the stored objects, so what `change` writes to them is kept.
 */
function chosen({ world, me }: Call, input: Fields): Reminder[] {
  const ids = texts(input.rid);
  const { list } = remindersOf(world, me.uid);
  return ids.length === 0 ? list : list.filter(({ rid }) => ids.includes(rid));
}

/** Fields of the request itself, which no reminder keeps. */
const COMMON = ['trans_id', 'access_token', 'uid', 'cid', 'client_ver', 'dev_type', 'client_umid'];

const content = (input: Fields): Fields =>
  Object.fromEntries(Object.entries(input).filter(([field]) => !COMMON.includes(field)));

function change(input: Fields, call: Call): undefined {
  for (const reminder of chosen(call, input)) {
    // Fields that aren't sent keep their values. The id comes last because the request has its own
    // `rid`, which would otherwise replace it.
    Object.assign(reminder, content(input), { rid: reminder.rid });
  }
}

const read = (input: Fields, call: Call) => ({ datas: chosen(call, input) });

export const endpoints: Endpoints = {
  'collection/add': (input, { world, me }) => {
    const favourites = favouritesOf(world, me.uid);
    favourites.last += 1;
    const favourite = {
      collect_id: String(favourites.last),
      object_id: text(input.object_id),
      object_type: text(input.object_type),
      tm_update: String(world.now()),
      msgs: records(input.msgs),
    };
    // Put in front, because `collection/list` pages from newest to oldest.
    favourites.list.unshift(favourite);
    return { datas: favourite };
  },

  'collection/list': (input, { world, me }) => {
    const { list } = favouritesOf(world, me.uid);
    const last = text(input.last_id);
    // Goes on after the last favourite the client has: with 5, 4, 3, 2, 1 and last '4', it begins
    // at position 2, with 3. If that favourite is gone, -1 + 1 gives 0, and the list starts over.
    const begin = last ? list.findIndex((one) => one.collect_id === last) + 1 : 0;
    return { datas: list.slice(begin, begin + number(input.page_size, 15)) };
  },

  'collection/msglist': (input, call) => ({ datas: find(call, input) }),

  'collection/remove': (input, call) => {
    const gone = find(call, input);
    const favourites = favouritesOf(call.world, call.me.uid);
    favourites.list = favourites.list.filter((one) => one !== gone);
  },

  'search/message/collection': (input, { world, me }) => {
    // '1,2' becomes two types. Empty pieces are dropped, so that a request without a type yields
    // an empty list, which `holds` takes as any type.
    const types = text(input.msg_type).split(',').filter(Boolean);
    const found = favouritesOf(world, me.uid).list.filter((one) =>
      holds(one, keywordOf(input), types),
    );
    return { datas: { hits: page(found, input, 15), total: String(found.length) } };
  },

  'reminder/createreminder': (input, { world, me }) => {
    const reminders = remindersOf(world, me.uid);
    reminders.last += 1;
    // The new id follows the spread, so a `rid` in the request can't take its place.
    const reminder = { ...content(input), rid: String(reminders.last) };
    reminders.list.push(reminder);
    return { datas: reminder };
  },
  'reminder/delreminder': (input, call) => {
    // Unknown ids are ignored, and without ids nothing is deleted, unlike in `chosen`.
    const gone = texts(input.rid);
    const reminders = remindersOf(call.world, call.me.uid);
    reminders.list = reminders.list.filter(({ rid }) => !gone.includes(rid));
  },
  'reminder/modifyreminder': change,
  'reminder/confirmreminder': change,
  'reminder/setuserreminder': change,
  'reminder/setfollow': change,
  'reminder/setauth': change,
  'reminder/getbasereminder': read,
  'reminder/getreminderbyid': read,
  'reminder/getfollow': read,
  'reminder/getauth': read,
};
