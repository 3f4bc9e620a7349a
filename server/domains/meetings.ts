import { randomBytes } from 'node:crypto';
import type { Call, Endpoints } from '../handler';
import { passThrough } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, number, text, texts } from '../wire/fields';
import { perWorld } from '../world/per-user';
import type { World } from '../world/world';

const MEETING = '1100';
const INVITATION = '11001';
const STATE = '11002';

const OPEN = '1';
const OVER = '999';

const CALLED = '1';
const TAKES_PART = '2';
/** From here on somebody is out of the meeting. */
const NO_ANSWER = 4;
const LEFT = '6';

const CREATOR = '1';
const INVITED = '2';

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
}

const roomsOf = perWorld(() => new Map<string, Room>());

const isIn = (participant: Participant | undefined) =>
  participant !== undefined && Number(participant.status) < NO_ANSWER;

const current = ({ world, me }: Call) =>
  [...roomsOf(world).values()].find((room) => isIn(room.users.get(me.uid)));

function find({ world, me }: Call, input: Fields): Room {
  const room = roomsOf(world).get(text(input.room_id));
  if (!room) throw new Refusal('10004305', '会议已结束');
  if (!room.users.has(me.uid)) throw new Refusal('10004307', '你不在该会议中');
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
    status: type === CREATOR ? TAKES_PART : CALLED,
    stream_id: '',
    dev_type: '0',
    mic: '1',
    camera: '0',
    screen: '0',
    screen_stream_id: '',
  };
}

function tell({ hub, me }: Call, room: Room, uids: Iterable<string>, event: string): void {
  const datas = { ...record(room), inviter: me.uid };
  for (const uid of uids) passThrough(hub, uid, MEETING, { event, datas });
}

function invite(call: Call, room: Room, uids: string[]): void {
  const news = uids.filter((uid) => call.world.users.has(uid) && !isIn(room.users.get(uid)));
  for (const uid of news) room.users.set(uid, participant(room.id, uid, INVITED, call.me.uid));
  tell(call, room, news, INVITATION);
}

/** A meeting is over when nobody else could still talk. */
function endWhenEmpty(world: World, room: Room): void {
  const left = [...room.users.values()].filter(isIn);
  if (left.length > 1) return;
  room.status = OVER;
  roomsOf(world).delete(room.id);
}

export const endpoints: Endpoints = {
  'im/conference/create': (input, call) => {
    const { world, me } = call;
    const running = current(call);
    if (running && text(input.force) !== '1') throw new Refusal('10004300', '你正在其他会议中');
    if (running) {
      Object.assign(running.users.get(me.uid) ?? {}, { status: LEFT });
      endWhenEmpty(world, running);
      tell(call, running, running.users.keys(), STATE);
    }
    const id = randomBytes(8).toString('hex');
    const room: Room = {
      id,
      status: OPEN,
      media: text(input.media) || '1',
      group: text(input.group_id) || '0',
      creator: me.uid,
      started: 0,
      users: new Map([[me.uid, participant(id, me.uid, CREATOR, me.uid)]]),
    };
    roomsOf(world).set(id, room);
    invite(call, room, texts(input.users));
    return { datas: record(room) };
  },

  'im/conference/invite': (input, call) => {
    const room = find(call, input);
    invite(call, room, texts(input.users));
    tell(call, room, room.users.keys(), STATE);
    return { datas: record(room) };
  },

  'im/conference/my': (_input, call) => {
    const room = current(call);
    return { datas: room ? record(room) : {} };
  },

  'im/conference/get': (input, call) => ({ datas: record(find(call, input)) }),

  'im/conference/ping': (input, call) => {
    if (!isIn(find(call, input).users.get(call.me.uid)))
      throw new Refusal('10004308', '你已离开会议');
  },

  'im/conference/action': (input, call) => {
    const { me, session, world } = call;
    const room = find(call, input);
    const own = room.users.get(me.uid);
    const given = ['status', 'stream_id', 'mic', 'camera'].filter((field) => text(input[field]));
    const changes = Object.fromEntries(given.map((field) => [field, text(input[field])]));
    Object.assign(own ?? {}, changes, { dev_type: session.device.type });
    const talking = [...room.users.values()].filter((user) => user.status === TAKES_PART);
    if (talking.length > 1 && room.started === 0) room.started = world.now();
    if (number(input.status) >= NO_ANSWER) endWhenEmpty(world, room);
    tell(call, room, room.users.keys(), STATE);
  },

  /** Sound and pictures go through a media server, which there is none of here. */
  'im/conference/token': (input, call) => {
    const { id } = find(call, input);
    const token = Buffer.from(JSON.stringify({ room: id, user: call.me.uid })).toString('base64');
    return { datas: { token, ice_servers: [] } };
  },
};
