import { type Fields, nested, number, records, text } from './wire/fields';
import { type Group, MEMBER_LIMIT } from './world/groups';
import { APP, GROUP, idFor, type Message, SINGLE } from './world/messages';
import type { Found } from './world/reading';
import type { User, World } from './world/world';

/** A page of what was found, as `from` and `size` ask for it. */
export function page<Found>(found: Found[], input: Fields, size = 10): Found[] {
  const from = number(input.from);
  return found.slice(from, from + Math.min(number(input.size, size), MEMBER_LIMIT));
}

const plain = (value: string) => value.toLowerCase().replaceAll(' ', '');

export function matches(keyword: string, ...values: string[]): boolean {
  const wanted = plain(keyword);
  return wanted !== '' && values.some((value) => plain(value).includes(wanted));
}

const CHINESE = /\p{Script=Han}/u;
/** The n of "anran" begins its second syllable when a vowel follows. */
const SYLLABLE = /([zcs]h|[^aeiou ])?[aeiou]+(ng?(?![aeiou])|r(?![a-z]))?/g;

/** The first letters of a Chinese name as it reads: "lzh" for "Lin Zihan" is "lzh". */
function initialsOf({ name, enName }: User): string {
  if (!CHINESE.test(name)) return '';
  const syllables = enName.toLowerCase().match(SYLLABLE) ?? [];
  return syllables.map((syllable) => syllable.charAt(0)).join('');
}

/**
 * The search words of each user. They are kept because a large organisation is searched after each
 * typed letter.
 */
const indexed = new WeakMap<User, { from: readonly string[]; words: string }>();

/** All by which somebody is found, one to a line. */
function wordsOfPerson(user: User): string {
  const { name, enName, account, email, phone } = user;
  const from = [name, enName, account, email, phone];
  const known = indexed.get(user);
  if (known?.from.every((word, at) => word === from[at])) return known.words;
  const words = plain([...from, initialsOf(user)].join('\n'));
  indexed.set(user, { from, words });
  return words;
}

export function findPeople(users: Iterable<User>, keyword: string): User[] {
  const wanted = plain(keyword);
  return wanted ? [...users].filter((user) => wordsOfPerson(user).includes(wanted)) : [];
}

/** A text with what was searched for between marks, as clients draw it; nothing when it isn't there. */
function marked(words: string, keyword: string): string[] {
  const at = keyword ? words.toLowerCase().indexOf(keyword.toLowerCase()) : -1;
  if (at < 0) return [];
  const end = at + keyword.length;
  return [`${words.slice(0, at)}<hi>${words.slice(at, end)}</hi>${words.slice(end)}`];
}

/** Somebody found by another name than the one shown has the shown one marked whole. */
function markedName({ name, enName }: User, keyword: string): Fields {
  const found = marked(name, keyword);
  if (found.length > 0) return { 'name.cn': found };
  return matches(keyword, enName) ? { 'name.cn': [`<hi>${name}</hi>`] } : {};
}

/** A person as searches answer it. */
export function personHit(world: World, viewer: User, user: User, keyword = ''): Fields {
  const corp = world.corps.get(user.cid);
  return {
    uid: user.uid,
    cid: user.cid,
    account: user.account,
    name: user.name,
    en_name: user.enName,
    email: user.email,
    avatar: user.avatar,
    corp_name: corp?.shortName ?? '',
    corp_list: [{ cid: user.cid, name: corp?.shortName ?? '' }],
    depts: user.posts.map(({ dept }) => ({ name: world.depts.get(dept)?.name ?? '' })),
    dept_list: [],
    isBot: user.isBot ? '1' : '0',
    isOutter: user.cid === viewer.cid ? '0' : '1',
    highlight: markedName(user, keyword),
  };
}

export const keywordOf = (input: Fields) => text(input.keyword).trim();

/** A group that was found by a member names that member. */
export function groupHit(world: World, group: Group, keyword = ''): Fields {
  const members = [...group.members.keys()].flatMap((uid) => world.users.get(uid) ?? []);
  const found = matches(keyword, group.name) ? undefined : findPeople(members, keyword)[0];
  return {
    gid: group.id,
    cid: group.cid,
    name: group.name,
    avatar: group.icon,
    type: group.type,
    public: group.settings.isPublic === '1',
    member_count: String(group.members.size),
    highlight: found
      ? { 'member.name': [`<hi>${found.name}</hi>`], 'member.uid': [found.uid] }
      : { 'name.cn': marked(group.name, keyword) },
  };
}

/** What of a message can be searched: its text, and the names of its files. */
export function wordsOf(body: string): string {
  return records(nested(body).dt)
    .map((item) => {
      const [content] = Object.values(item).map(nested);
      const { v, txt, n, title, summary, place } = content ?? {};
      return text(v ?? nested(txt).v ?? n ?? title ?? summary ?? place);
    })
    .join(' ');
}

/**
 * The text of each message, kept because all messages are searched after each typed letter. A
 * changed message has another body, and is read again.
 */
const known = new WeakMap<Message, { body: string; words: string }>();

export function wordsIn(message: Message): string {
  const kept = known.get(message);
  if (kept?.body === message.body) return kept.words;
  const words = wordsOf(message.body);
  known.set(message, { body: message.body, words });
  return words;
}

/** Name and picture of the other side, the group or the application. */
export function faceOf(world: World, viewer: User, { conversation }: Pick<Found, 'conversation'>) {
  const id = idFor(conversation, viewer.uid);
  const { kind } = conversation;
  if (kind === GROUP) {
    const group = world.groups.get(id);
    return { id, name: group?.name ?? '', avatar: group?.icon ?? '' };
  }
  const side = kind === APP ? world.apps.get(id) : world.users.get(id);
  const avatar = side && 'avatar' in side ? side.avatar : side?.logo;
  return { id, name: side?.name ?? '', avatar: avatar ?? '' };
}

/** A message as searches and the lists of mentions answer it. */
export function messageHit(world: World, viewer: User, found: Found, keyword = ''): Fields {
  const { conversation, message } = found;
  const sender = world.users.get(message.from);
  const words = wordsIn(message);
  const highlight = marked(words, keyword);
  const id = idFor(conversation, viewer.uid);
  return {
    svr_msg_id: message.id,
    // Clients take the conversation from the field that is there, so only one of them may be.
    ...(conversation.kind === GROUP && { to_gid: id }),
    ...(conversation.kind === SINGLE && { to_uid: message.from === viewer.uid ? id : viewer.uid }),
    from_uid: message.from,
    from_name: sender?.name ?? '',
    sender_name: sender?.name ?? '',
    avatar: sender?.avatar ?? '',
    name: faceOf(world, viewer, found).name,
    content: words,
    send_time: String(message.time),
    update_time: String(message.changed),
    readstatus: message.from === viewer.uid || message.readers.has(viewer.uid) ? '1' : '0',
    msg_type: message.type,
    msg_body: message.body,
    highlight: highlight.length > 0 ? { 'content.cn': highlight } : {},
  };
}
