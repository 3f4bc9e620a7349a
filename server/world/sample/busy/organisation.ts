/*
 * Fills the world with one large firm: the company, its departments and its people, and then group
 * chats, one for each call of addGroup. The users that addGiant returns are in the form that
 * addGroup takes as members. Looks, missing avatars and job titles come from the dice, while
 * names, ids, accounts and phone numbers follow from a person's place in the list.
 */
import {
  DEFAULT_SETTINGS,
  type Group,
  INTERNAL_GROUP,
  MANAGER,
  MEMBER,
  OWNER,
  setMember,
} from '../../groups';
import type { User, World } from '../../world';
import { plainAccount } from '../account';
import { BUSY, corpId, deptId, GIANT, groupId, SAMPLE, userId } from '../logins';
import { type Looks, portrait } from '../portrait';
import type { Dice } from './dice';
import { DEPTS, names, TITLES } from './names';

const HAIR: Looks['hair'][] = ['short', 'parted', 'curly', 'long', 'bob', 'bun', 'bald'];
/**
 * The dark tone stands here twice and so takes two of the five places.
 */
const HAIR_COLOURS = ['#2b2430', '#2b2430', '#5a3a28', '#c98f4a', '#8b8b95'];
const GROUNDS = ['#dfe8fb', '#f9dfd6', '#d8efec', '#ece4fb', '#d9f0fa', '#fdeadb', '#e5e9f0'];
const SHIRTS = ['#2f4a6d', '#3f6fd8', '#e0705c', '#3a9a92', '#8a6fd6'];

const PEOPLE = 330;

function pictureOf(world: World, uid: string, dice: Dice): string {
  const looks = {
    hair: dice.pick(HAIR),
    colour: dice.pick(HAIR_COLOURS),
    ground: dice.pick(GROUNDS),
    shirt: dice.pick(SHIRTS),
    glasses: dice.once(4),
  };
  const drawing = Buffer.from(portrait(looks));
  // The drawing is kept among the world's files; the user's record gets only its id.
  return world.files.addMade(`avatar-${uid}`, `${uid}.svg`, 'image/svg+xml', drawing).fid;
}

/** A large firm; the first of its people is the one who logs in. */
export function addGiant(world: World, passwordDigest: string, dice: Dice): User[] {
  const cid = corpId(GIANT);
  const name = '远帆集团有限公司';
  const corp = { cid, cloud: GIANT, name, shortName: '远帆集团', enName: 'Yuanfan Group' };
  world.corps.set(cid, { ...corp, logo: '', disabled: false });
  for (const [order, dept] of DEPTS.entries()) {
    // Numbered from 1, and the posts below count the same way: the person at 14 is back in
    // department 1.
    const id = deptId(GIANT, order + 1);
    world.depts.set(id, { id, cid, parent: '0', name: dept, order: order + 1 });
  }
  return names(PEOPLE).map((person, at) => {
    const uid = userId(GIANT, at + 1);
    // The first gets the account of BUSY, and the phone numbers below start from BUSY's too; the
    // next is yf1001 with 13900000001.
    const account = at === 0 ? BUSY.account : `yf${1000 + at}`;
    // Later entries win, so BUSY's name replaces the made one for the first person; for others the
    // condition is false, which spreads nothing.
    const user: User = {
      ...plainAccount(),
      ...person,
      ...(at === 0 && { name: BUSY.name, enName: 'Gao Yuan' }),
      uid,
      cid,
      account,
      areaCode: SAMPLE.areaCode,
      phone: String(13_900_000_000 + at),
      email: `${account}@yuanfan.example`,
      avatar: dice.once(4) ? '' : pictureOf(world, uid, dice),
      staffId: String(20_000 + at),
      posts: [{ dept: deptId(GIANT, 1 + (at % DEPTS.length)), title: dice.pick(TITLES) }],
      passwordDigest,
    };
    world.users.set(uid, user);
    return user;
  });
}

/**
 * Each group needs a running number of its own: one used before gives the same id and replaces
 * that group in the map.
 */
export function addGroup(
  world: World,
  running: number,
  name: string,
  members: User[],
  created: number,
): Group {
  const group: Group = {
    id: groupId(GIANT, running),
    cid: corpId(GIANT),
    type: INTERNAL_GROUP,
    dept: '',
    name,
    icon: '',
    announce: '',
    members: new Map(),
    left: new Map(),
    settings: DEFAULT_SETTINGS,
    memberVersion: 0,
    infoVersion: 1,
    created,
    updated: created,
    dismissed: false,
  };
  world.groups.set(group.id, group);
  for (const [at, { uid }] of members.entries()) {
    // The caller's order decides the roles: first the owner, second the manager.
    setMember(group, uid, at === 0 ? OWNER : at === 1 ? MANAGER : MEMBER, created);
  }
  return group;
}
