import { randomBytes } from 'node:crypto';
import type { Call, Endpoints } from '../handler';
import type { Hub } from '../hub';
import { passThrough } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, text, texts } from '../wire/fields';
import { perWorld } from '../world/per-user';
import type { World } from '../world/world';
import { mediaTicket } from './media-rooms';

const MEETING = '1100';
const INVITATION = '11001';
const STATE = '11002';

const OPEN = '1';
const OVER = '999';

const CALLED = '1';
const TAKES_PART = '2';
const COMES_BACK = '3';
const NO_ANSWER = '4';
const LEFT = '6';
const LOST = '8';

const CREATOR = '1';
const INVITED = '2';

/** After this time, a call counts as not answered. */
const ANSWER_MS = 60_000;
/**
 * A participant who is silent for this long counts as gone. Clients report every 20 s, and try for
 * two minutes to come back after their line broke.
 */
const SILENCE_MS = 130_000;

interface Participant extends Record<string, string> {
  uid: string;
  status: string;
}

interface Room {
  id: string;
  status: string;
  media: string;
  group: string;
  creator: string;
  started: number;
  users: Map<string, Participant>;
  /** For each user, the timer that runs until he reports, and what happens if he doesn't. */
  waits: Map<string, { timer: NodeJS.Timeout; giveUp(): void }>;
}

type Place = Pick<Call, 'world' | 'hub'>;

const roomsOf = perWorld(() => new Map<string, Room>());

const isIn = (participant: Participant | undefined): boolean =>
  participant !== undefined && [CALLED, TAKES_PART, COMES_BACK].includes(participant.status);

/**
 * The meeting that a user is in or called to. If he was busy when a call came, that is the earlier
 * one.
 */
const current = (world: World, uid: string): Room | undefined =>
  [...roomsOf(world).values()].find((room) => {
    const own = room.users.get(uid);
    return isIn(own) && own?.room_id === room.id;
  });

/** A meeting that the caller was called to, or that his group holds. */
function find({ world, me }: Call, input: Fields): Room {
  const room = roomsOf(world).get(text(input.room_id));
  if (!room) throw new Refusal('10004305', '会议已结束');
  const isFellow = world.groups.get(room.group)?.members.has(me.uid);
  if (!room.users.has(me.uid) && !isFellow) throw new Refusal('10004307', '你不在该会议中');
  return room;
}

const record = (room: Room): Fields => ({
  room_id: room.id,
  status: room.status,
  media: room.media,
  group_id: room.group,
  creator: room.creator,
  start_time: String(room.started),
  users: [...room.users.values()],
});

function participant(room: string, uid: string, type: string, inviter: string): Participant {
  return {
    uid,
    room_id: room,
    type,
    inviter,
    status: CALLED,
    stream_id: '',
    dev_type: '0',
    mic: '0',
    camera: '0',
    screen: '0',
    screen_stream_id: '',
  };
}

function tell(hub: Hub, room: Room, uids: Iterable<string>, event: string, inviter = ''): void {
  const datas = { ...record(room), ...(inviter && { inviter }) };
  for (const uid of uids) passThrough(hub, uid, MEETING, { event, datas });
}

/** Tells everybody how the meeting stands. It is over when nobody else could still talk. */
function tellState({ world, hub }: Place, room: Room): void {
  if ([...room.users.values()].filter(isIn).length < 2) {
    room.status = OVER;
    roomsOf(world).delete(room.id);
    for (const { timer } of room.waits.values()) clearTimeout(timer);
  }
  tell(hub, room, room.users.keys(), STATE);
}

/** Gives a participant the status `otherwise` if he doesn't report in time. */
function expect(place: Place, room: Room, uid: string, ms: number, otherwise: string): void {
  clearTimeout(room.waits.get(uid)?.timer);
  const giveUp = () => {
    const silent = room.users.get(uid);
    if (!silent || !isIn(silent)) return;
    silent.status = otherwise;
    tellState(place, room);
  };
  room.waits.set(uid, { timer: setTimeout(giveUp, ms).unref(), giveUp });
}

/** Ends the wait for somebody who is called or in a meeting, as if its time had passed. */
export const giveUp = (world: World, uid: string): void =>
  current(world, uid)?.waits.get(uid)?.giveUp();

function invite(call: Call, room: Room, uids: string[]): void {
  const news = uids.filter((uid) => call.world.users.has(uid) && !isIn(room.users.get(uid)));
  for (const uid of news) {
    // If the person is busy, his entry names his other meeting, so that the others see it.
    const place = current(call.world, uid) ?? room;
    room.users.set(uid, participant(place.id, uid, INVITED, call.me.uid));
    expect(call, room, uid, ANSWER_MS, NO_ANSWER);
  }
  const free = news.filter((uid) => room.users.get(uid)?.room_id === room.id);
  tell(call.hub, room, free, INVITATION, call.me.uid);
  tellState(call, room);
}

function leave(call: Call, room: Room): void {
  Object.assign(room.users.get(call.me.uid) ?? {}, { status: LEFT });
  tellState(call, room);
}

export const endpoints: Endpoints = {
  'im/conference/create': (input, call) => {
    const { world, me, session } = call;
    const running = current(world, me.uid);
    if (running && text(input.force) !== '1') throw new Refusal('10004300', '你正在其他会议中');
    if (running) leave(call, running);
    const id = randomBytes(8).toString('hex');
    const creator = participant(id, me.uid, CREATOR, me.uid);
    const room: Room = {
      id,
      status: OPEN,
      creator: me.uid,
      started: 0,
      waits: new Map(),
      media: text(input.media) || '1',
      group: text(input.group_id) || '0',
      users: new Map([[me.uid, { ...creator, dev_type: session.device.type }]]),
    };
    roomsOf(world).set(id, room);
    expect(call, room, me.uid, SILENCE_MS, LOST);
    invite(call, room, texts(input.users));
    return { datas: record(room) };
  },

  'im/conference/invite': (input, call) => {
    const room = find(call, input);
    invite(call, room, texts(input.users));
    return { datas: record(room) };
  },

  'im/conference/my': (_input, call) => {
    const room = current(call.world, call.me.uid);
    return { datas: room ? record(room) : {} };
  },

  'im/conference/get': (input, call) => ({ datas: record(find(call, input)) }),

  'im/conference/ping': (input, call) => {
    const room = find(call, input);
    if (!isIn(room.users.get(call.me.uid))) throw new Refusal('10004308', '你已离开会议');
    expect(call, room, call.me.uid, SILENCE_MS, LOST);
  },

  'im/conference/action': (input, call) => {
    const { me, session, world } = call;
    const room = find(call, input);
    const own = room.users.get(me.uid) ?? participant(room.id, me.uid, INVITED, room.creator);
    room.users.set(me.uid, own);
    const given = ['status', 'stream_id', 'mic', 'camera'].filter((field) => text(input[field]));
    const changes = Object.fromEntries(given.map((field) => [field, text(input[field])]));
    Object.assign(own, changes, { dev_type: session.device.type, room_id: room.id });
    const talking = [...room.users.values()].filter(({ status }) => status === TAKES_PART);
    if (talking.length > 1 && room.started === 0) room.started = world.now();
    expect(call, room, me.uid, SILENCE_MS, LOST);
    tellState(call, room);
  },

  /** Sound and pictures go from client to client; the token says where they find each other. */
  'im/conference/token': (input, call) => {
    const { id } = find(call, input);
    const ticket = mediaTicket(call.world, id, call.me.uid);
    const token = Buffer.from(JSON.stringify({ host: call.addresses.http, ticket }));
    return { datas: { token: token.toString('base64'), ice_servers: [] } };
  },
};
