/*
 * Answers searches for people, groups, messages and apps. The usual path is to collect candidates,
 * filter them by keyword, cut out a page, turn its entries into hits and wrap them with list.
 * Totals are taken from what was found before paging, so filters have to be applied before page is
 * called. Message searches all go through messages, which starts from what the caller can read;
 * byConversation then gathers its results for the summaries.
 */
import { enter, ownGroup } from '../access';
import type { Call, Endpoints } from '../handler';
import {
  faceOf,
  findPeople,
  groupHit,
  keywordOf,
  matches,
  messageHit,
  page,
  personHit,
  wordsIn,
} from '../hits';
import { type Fields, number, text } from '../wire/fields';
import { contactsOf, isContact } from '../world/contacts';
import { chainAbove, colleagues, isBelow } from '../world/directory';
import { type Group, groupsOf } from '../world/groups';
import { compareIds } from '../world/ids';
import { APP, type Conversation, GROUP, idFor, inGroup, SINGLE } from '../world/messages';
import { type Found, readable } from '../world/reading';
import type { User, World } from '../world/world';

/**
 * `total` counts all that was found, `count` the hits of this page alone; `is_get_cloud` "1" says that
 * no further page is worth asking for.
 */
function list(found: unknown[], hits: Fields[], input: Fields = {}) {
  const total = String(found.length);
  // With 45 found, a page of 20 from 20 ends at 40, so more is to come; one from 40 holds 5,
  // reaches 45 and is the last. Without an input the page is taken to start at 0.
  const isLast = number(input.from) + hits.length >= found.length;
  const count = String(hits.length);
  return { datas: { hits, total, count, is_get_cloud: isLast ? '1' : '0' } };
}

function people(input: Fields, { world, me }: Call, users: User[]) {
  return list(
    users,
    page(users, input).map((user) => personHit(world, me, user, keywordOf(input))),
    input,
  );
}

/** Administrators' pages read a person's departments with the organisation in front. */
function withPaths({ world }: Call, { uid, cid, name, posts }: User): Fields {
  // The chain leads from the department upwards, so it is reversed: East, Sales, Company becomes
  // "Company-Sales-East". Each post gives a path of its own.
  const paths = posts.map(({ dept }) =>
    chainAbove(world, cid, dept)
      .reverse()
      .map((above) => above.name)
      .join('-'),
  );
  return { uid, name, depts: paths.map((path) => ({ name: path })) };
}

/** The type of mini-apps. Apps of other types are found among the public accounts. */
const MINI_APP = '4';

/** Colleagues, and contacts from outside. */
function acquaintances({ world, me }: Call): User[] {
  // An entry in the contact list is not enough by itself; isContact has to confirm it.
  const contacts = [...contactsOf(world, me.uid).keys()].filter((uid) =>
    isContact(world, me.uid, uid),
  );
  return [...colleagues(world, me.cid), ...contacts.flatMap((uid) => world.users.get(uid) ?? [])];
}

/** Those who work in one of the departments asked for, or below it; nothing asked lets all through. */
function withinDepts(input: Fields, { world }: Call, users: User[]): User[] {
  // One, or a list: people search in one, and pickers may be bound to several.
  const depts = [input.did].flat().map(text).filter(Boolean);
  // Empty ids were filtered out above, so an empty did counts as nothing asked and does not
  // exclude everybody.
  if (depts.length === 0) return users;
  // One match is enough: any post of the user in any of the departments lets him through.
  return users.filter((user) =>
    user.posts.some((post) => depts.some((dept) => isBelow(world, post.dept, dept))),
  );
}

function hasMember(world: World, { members }: Group, keyword: string): boolean {
  const users = [...members.keys()].flatMap((uid) => world.users.get(uid) ?? []);
  return findPeople(users, keyword).length > 0;
}

/**
 * Messages of type "11" are never found, not even without a keyword. Any others pass if the
 * keyword is empty.
 */
const searched = (found: Found, keyword: string) =>
  found.message.type !== '11' && (!keyword || matches(keyword, wordsIn(found.message)));

/**
 * Empty parts are dropped: "a,,b" gives a and b, and an empty text gives an empty list, which
 * messages takes as no filter.
 */
const listed = (value: unknown) => text(value).split(',').filter(Boolean);

/**
 * Newest first, as far as the filters of the search in one conversation let them through. Going down
 * from a message, the next one comes first.
 */
function messages(input: Fields, { world, me }: Call, only?: Conversation): Found[] {
  const keyword = keywordOf(input);
  const types = listed(input.msg_type);
  const senders = listed(input.from_uid);
  const start = number(input.start_time);
  // A finish of 0, or none at all, means that there is no upper limit. Both limits are inclusive
  // in the filter below.
  const finish = number(input.finish_time) || Number.POSITIVE_INFINITY;
  const bound = text(input.svr_msg_id);
  const isUp = text(input.up) === 'true';
  // The result of compareIds must equal this number exactly, so the filter relies on it returning
  // -1 or 1 for different ids. The message that the search starts from compares as neither and is
  // left out.
  const side = isUp ? -1 : 1;
  const found = readable(world, me.uid, only).filter(
    (found) =>
      searched(found, keyword) &&
      (types.length === 0 || types.includes(found.message.type)) &&
      (senders.length === 0 || senders.includes(found.message.from)) &&
      found.message.time >= start &&
      found.message.time <= finish &&
      (!bound || compareIds(found.message.id, bound) === side),
  );
  // Starting down from message 5, the filter leaves 8, 7, 6; reversed, 6 comes first, so that
  // paging moves on from the message. Going up leaves 4, 3, 2, which already begins with the
  // nearest.
  return bound && !isUp ? found.reverse() : found;
}

function hits(input: Fields, { world, me }: Call, found: Found[]) {
  const keyword = keywordOf(input);
  return list(
    found,
    page(found, input).map((one) => messageHit(world, me, one, keyword)),
    input,
  );
}

/** What was found, conversation by conversation, each with its first messages. */
function byConversation(input: Fields, call: Call): { kind: string; hit: Fields }[] {
  const { world, me } = call;
  const keyword = keywordOf(input);
  const groups = new Map<Conversation, Found[]>();
  // Only the keyword is passed on, so filters for types, senders or times have no effect here. As
  // messages come newest first and a Map keeps the order of insertion, the conversation with the
  // newest hit leads.
  for (const found of messages({ keyword }, call)) {
    const known = groups.get(found.conversation);
    if (known) known.push(found);
    else groups.set(found.conversation, [found]);
  }
  return [...groups]
    .filter(([conversation]) => conversation.kind !== APP)
    .map(([conversation, found]) => {
      const { id, name, avatar } = faceOf(world, me, { conversation });
      // Each conversation shows the first two hits unless part_size says otherwise, while its
      // total counts all of them.
      const parts = found.slice(0, number(input.part_size, 2));
      const hit = {
        ...(conversation.kind === GROUP ? { gid: id } : { uid: id }),
        name,
        avatar,
        total: String(found.length),
        part: { hits: parts.map((one) => messageHit(world, me, one, keyword)) },
      };
      return { kind: conversation.kind, hit };
    });
}

export const endpoints: Endpoints = {
  'search/user': (input, call) => {
    const users = withinDepts(input, call, colleagues(call.world, call.me.cid));
    const found = findPeople(users, keywordOf(input));
    const hits = page(found, input, 100).map((user) => withPaths(call, user));
    // The answer has the people twice: as usual hits inside datas, and next to it as hits with the
    // paths of their departments.
    return { ...people(input, call, found), hits };
  },

  'cloud/search/alluser': (input, call) => {
    const users = withinDepts(input, call, acquaintances(call));
    return people(input, call, findPeople(users, keywordOf(input)));
  },

  'search/cloud/user/exact': (input, call) => {
    const keyword = keywordOf(input);
    // This looks through all users of the server and not only colleagues, but account, phone or
    // email has to equal the keyword in full.
    const users = [...call.world.users.values()].filter((user) =>
      [user.account, user.phone, user.email].includes(keyword),
    );
    return people(input, call, users);
  },

  'cloud/search/group/user': (input, call) => {
    const group = ownGroup(call, input.gid);
    const members = [...group.members.keys()].flatMap((uid) => call.world.users.get(uid) ?? []);
    const found = findPeople(members, keywordOf(input));
    // All members found are returned at once. With no input given, list sees as many hits as were
    // found and reports that nothing is left to fetch.
    return list(
      found,
      found.map((user) => personHit(call.world, call.me, user)),
    );
  },

  'cloud/search/allgroup': (input, { world, me }) => {
    const own = groupsOf(world, me.uid);
    const open = [...world.groups.values()].filter(
      (group) => group.settings.isPublic === '1' && group.cid === me.cid && !group.dismissed,
    );
    // The set keeps a public group that the caller also belongs to from being listed twice.
    const all = new Set([...own, ...(text(input.search_public) === '1' ? open : [])]);
    const keyword = keywordOf(input);
    const isNamed = (group: Group) => matches(keyword, group.name);
    // Only the caller's own groups are searched by their members, not the public ones. Groups
    // whose name matches are skipped, since they are already in the result and come first.
    const ofMembers = own.filter((group) => !isNamed(group) && hasMember(world, group, keyword));
    const found = [...[...all].filter(isNamed), ...ofMembers];
    const hits = page(found, input).map((group) => groupHit(world, group, keyword));
    return list(found, hits, input);
  },

  'cloud/search/group': (input, { world, me }) => {
    // Only groups that belong to another organisation than the caller's are searched here.
    const found = groupsOf(world, me.uid).filter(
      (group) => group.cid !== me.cid && matches(keywordOf(input), group.name),
    );
    return list(
      found,
      page(found, input, 5).map((group) => groupHit(world, group, keywordOf(input))),
    );
  },

  'search/group/common': (input, { world, me }) => {
    const found = groupsOf(world, me.uid).filter((group) =>
      group.members.has(text(input.member_uid)),
    );
    return list(
      found,
      page(found, input).map((group) => groupHit(world, group)),
      input,
    );
  },

  'search/message/single': (input, call) => {
    const conversation = enter(call, SINGLE, text(input.to_uid));
    return hits(input, call, messages(input, call, conversation));
  },

  'search/message/group': (input, call) => {
    const group = ownGroup(call, input.gid);
    return hits(input, call, messages(input, call, inGroup(call.world, group.id)));
  },

  'v1/search/msg': (input, call) => {
    // App conversations are removed before hits is called, so that they are missing from the total
    // as well as from the page.
    const found = messages(input, call).filter(({ conversation }) => conversation.kind !== APP);
    return hits(input, call, found);
  },

  'v2/search/msg/aggs': (input, call) => {
    // The entries are conversations, so the total counts those and not the messages in them.
    const found = byConversation(input, call).map(({ hit }) => hit);
    return list(found, page(found, input), input);
  },

  'search/message/aggs': (input, call) => {
    const found = byConversation(input, call);
    // Groups and single conversations are paged separately with the same input, and each kind has
    // its own total.
    const of = (kind: string) => {
      const hits = found.filter((one) => one.kind === kind).map(({ hit }) => hit);
      return { hits: page(hits, input), total: String(hits.length) };
    };
    return { datas: { group: of(GROUP), single: of(SINGLE) } };
  },

  'search/message/aggsByDate': (input, call) => {
    const conversation = enter(call, text(input.object_type), text(input.object_id));
    const days = new Map<string, number>();
    for (const { message } of messages(input, call, conversation)) {
      // Message times are in seconds, while Date takes milliseconds. The Swedish locale writes a
      // day as YYYY-MM-DD, and the server's time zone decides where one day ends.
      const day = new Date(message.time * 1000).toLocaleDateString('sv');
      days.set(day, (days.get(day) ?? 0) + 1);
    }
    const found = [...days].map(([date_time, count]) => ({ date_time, count: String(count) }));
    return list(found, found);
  },

  'search/app': (input, { world, addresses }) => {
    const found = [...world.apps.values()].filter((app) => matches(keywordOf(input), app.name));
    return list(
      found,
      found.map((app) => ({
        app_id: app.id,
        name: app.name,
        logo_media_id: app.logo,
        logo_url: addresses.file(app.logo),
        extend_type: app.extendType === MINI_APP ? 4 : 1,
      })),
    );
  },

  'search/appmsg': (input, call) => {
    const { world, me, addresses } = call;
    const wanted = text(input.app_id);
    // Only the keyword is handed over; app_id is applied to the apps below instead.
    const found = messages({ keyword: input.keyword }, call).filter(
      ({ conversation }) => conversation.kind === APP,
    );
    const apps = [...world.apps.values()].filter((app) => !wanted || app.id === wanted);
    const datas = apps.map((app) => {
      const own = found.filter(({ conversation }) => idFor(conversation, me.uid) === app.id);
      // If one app is asked for, its hits are paged. Otherwise each app shows its first two, or as
      // many as part_size says.
      const part = wanted ? page(own, input) : own.slice(0, number(input.part_size, 2));
      return {
        app_id: app.id,
        app_name: app.name,
        logo_media_id: app.logo,
        logo_url: addresses.file(app.logo),
        total: String(own.length),
        hits: part.map(({ message }) => ({
          msgid: message.id,
          content: wordsIn(message),
          msgbody: message.body,
          send_time: String(message.time),
        })),
      };
    });
    // Apps without hits to show are left out, including a wanted app whose page lies beyond its
    // last hit.
    return { datas: datas.filter((app) => app.hits.length > 0) };
  },
};
