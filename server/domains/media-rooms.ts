import { randomBytes } from 'node:crypto';
import type { OpenEndpoints } from '../handler';
import { Refusal } from '../wire/answer';
import { type Fields, number, text } from '../wire/fields';
import { perWorld } from '../world/per-user';
import type { World } from '../world/world';

/** How long a request waits for news before it is answered without. */
const WAIT_MS = 20_000;
/** Clients ask without a pause; one that is silent for so long has gone. */
const SILENCE_MS = 60_000;

interface Member {
  /** The secret with which this client speaks. */
  key: string;
  /** The name under which the others know it. */
  id: string;
  userId: string;
  room: string;
  news: { at: number; from: string; data: Fields }[];
  count: number;
  /** Answers the request that waits. */
  wake(): void;
  silence: NodeJS.Timeout | undefined;
}

interface Media {
  /** Ticket -> who may enter which room. */
  tickets: Map<string, { room: string; userId: string }>;
  /** By key. */
  members: Map<string, Member>;
}

const mediaOf = perWorld((): Media => ({ tickets: new Map(), members: new Map() }));

const secret = () => randomBytes(16).toString('hex');

/** Lets a user into the media room of a meeting, once. */
export function mediaTicket(world: World, room: string, userId: string): string {
  const ticket = secret();
  mediaOf(world).tickets.set(ticket, { room, userId });
  return ticket;
}

const others = ({ members }: Media, { room, key }: Member): Member[] =>
  [...members.values()].filter((member) => member.room === room && member.key !== key);

function send(to: Member, from: string, data: Fields): void {
  to.count += 1;
  to.news.push({ at: to.count, from, data });
  to.wake();
}

function leave(media: Media, member: Member): void {
  clearTimeout(member.silence);
  if (!media.members.delete(member.key)) return;
  member.wake();
  for (const other of others(media, member)) send(other, member.id, { type: 'left' });
}

function hear(media: Media, member: Member): void {
  clearTimeout(member.silence);
  member.silence = setTimeout(() => leave(media, member), SILENCE_MS).unref();
}

function find(media: Media, input: Fields): Member {
  const member = media.members.get(text(input.key));
  if (!member) throw new Refusal('10004308', '你已离开会议');
  hear(media, member);
  return member;
}

function news(member: Member): Promise<void> {
  return new Promise((resolve) => {
    const timer = setTimeout(resolve, WAIT_MS).unref();
    member.wake = () => {
      clearTimeout(timer);
      resolve();
    };
  });
}

/**
 * Where the clients of a meeting find each other. It passes on what they tell each other, and keeps
 * each piece until its receiver has it.
 */
export const openEndpoints: OpenEndpoints = {
  'rtc/media/join': (input, { world }) => {
    const media = mediaOf(world);
    const ticket = text(input.ticket);
    const place = media.tickets.get(ticket);
    if (!place) throw new Refusal('10004307', '你不在该会议中');
    media.tickets.delete(ticket);
    const member: Member = {
      ...place,
      key: secret(),
      id: randomBytes(6).toString('hex'),
      news: [],
      count: 0,
      wake() {},
      silence: undefined,
    };
    // If the user is in the room already, as before a reload of his page, the old entry goes.
    for (const older of others(media, member)) {
      if (older.userId === member.userId) leave(media, older);
    }
    media.members.set(member.key, member);
    hear(media, member);
    const present = others(media, member);
    const { key, id, userId } = member;
    for (const other of present) send(other, id, { type: 'joined', userId });
    return {
      datas: {
        key,
        self: { id, userId },
        members: present.map((m) => ({ id: m.id, userId: m.userId })),
      },
    };
  },

  /** To one member, or to all. */
  'rtc/media/send': (input, { world }) => {
    const media = mediaOf(world);
    const member = find(media, input);
    const to = text(input.to);
    const data = typeof input.data === 'object' && input.data !== null ? { ...input.data } : {};
    for (const other of others(media, member)) {
      if (!to || other.id === to) send(other, member.id, data);
    }
  },

  /** What has come after the piece with this number; everything before it has arrived. */
  'rtc/media/news': async (input, { world }) => {
    const member = find(mediaOf(world), input);
    member.wake();
    const after = number(input.after);
    member.news = member.news.filter(({ at }) => at > after);
    if (member.news.length === 0) await news(member);
    return { datas: { news: member.news } };
  },

  'rtc/media/leave': (input, { world }) => {
    const media = mediaOf(world);
    const member = media.members.get(text(input.key));
    if (member) leave(media, member);
  },
};
