import { perWorld } from './per-user';
import type { World } from './world';

export interface Corp {
  cid: string;
  /** The private cloud that holds the organisation; ids made there carry its number. */
  cloud: number;
  name: string;
  shortName: string;
  enName: string;
  logo: string;
  disabled: boolean;
}

export interface Dept {
  id: string;
  cid: string;
  /** "0" stands directly below the organisation. */
  parent: string;
  name: string;
  order: number;
}

/** A place in a department; a user may have several. */
interface Post {
  dept: string;
  title: string;
}

export interface User {
  uid: string;
  cid: string;
  account: string;
  areaCode: string;
  phone: string;
  email: string;
  name: string;
  enName: string;
  /** "0" woman, "1" man, "99" not told. */
  gender: string;
  sign: string;
  /** File id of the picture. */
  avatar: string;
  tel: string;
  address: string;
  introduction: string;
  staffId: string;
  posts: Post[];
  /** Hidden in the directory, though not for those who work in the same department. */
  hidden: boolean;
  isBot: boolean;
  /** MD5 of the password in lower-case hexadecimal digits, as clients send it. */
  passwordDigest: string;
  /** False while the password is the one that the administrator gave out. */
  choseOwnPassword: boolean;
  /** Set: a device that never logged in before has to show a code sent by SMS. */
  checksNewDevices: boolean;
  devices: Set<string>;
  disabled: boolean;
  created: number;
  updated: number;
}

/** The department that stands for a whole organisation. */
export const ROOT = '0';

/** A department and everything above it, the organisation last. */
export function chainAbove(world: World, cid: string, deptId: string): Dept[] {
  const chain: Dept[] = [];
  for (let dept = world.depts.get(deptId); dept; dept = world.depts.get(dept.parent)) {
    chain.push(dept);
  }
  const name = world.corps.get(cid)?.shortName ?? '';
  return [...chain, { id: ROOT, cid, parent: '', name, order: 0 }];
}

/** Who stands where in an organisation. */
interface Chart {
  people: User[];
  /** The people who work in a department itself, by its id. */
  members: Map<string, User[]>;
  depts: Map<string, Dept[]>;
}

function add<Value>(lists: Map<string, Value[]>, key: string, value: Value): void {
  const list = lists.get(key);
  if (list) list.push(value);
  else lists.set(key, [value]);
}

function draw(world: World): Map<string, Chart> {
  const charts = new Map<string, Chart>();
  const of = (cid: string): Chart => {
    const chart = charts.get(cid) ?? { people: [], members: new Map(), depts: new Map() };
    charts.set(cid, chart);
    return chart;
  };
  for (const dept of world.depts.values()) add(of(dept.cid).depts, dept.parent, dept);
  for (const user of world.users.values()) {
    if (user.isBot) continue;
    const { people, members } = of(user.cid);
    people.push(user);
    for (const dept of new Set(user.posts.map((post) => post.dept))) add(members, dept, user);
  }
  return charts;
}

/**
 * The chart of each organisation, drawn once. Searching everybody for each department would take
 * minutes in a large one.
 */
const drawn = perWorld(() => ({ size: 0, charts: new Map<string, Chart>() }));

/**
 * The chart is only drawn anew if the number of users or departments has changed: nobody moves to
 * another department.
 */
function chartOf(world: World, cid: string): Chart | undefined {
  const known = drawn(world);
  const size = world.users.size + world.depts.size;
  if (known.size !== size) Object.assign(known, { size, charts: draw(world) });
  return known.charts.get(cid);
}

export const childDepts = (world: World, cid: string, parent: string): Dept[] =>
  chartOf(world, cid)?.depts.get(parent) ?? [];

export const colleagues = (world: World, cid: string): User[] => chartOf(world, cid)?.people ?? [];

/** Who works in a department itself. */
export const membersOf = (world: World, cid: string, deptId: string): User[] =>
  chartOf(world, cid)?.members.get(deptId) ?? [];

export function isBelow(world: World, deptId: string, ancestor: string): boolean {
  if (ancestor === ROOT || deptId === ancestor) return true;
  const dept = world.depts.get(deptId);
  return dept !== undefined && isBelow(world, dept.parent, ancestor);
}

/** Everybody in a department or below it. */
export function membersBelow(world: World, cid: string, deptId: string): User[] {
  if (deptId === ROOT) return colleagues(world, cid);
  const found = new Set<User>();
  const go = (id: string): void => {
    for (const user of membersOf(world, cid, id)) found.add(user);
    for (const dept of childDepts(world, cid, id)) go(dept.id);
  };
  go(deptId);
  return [...found];
}

/** The clouds of the organisations that this one is connected with. */
export function partnerClouds(world: World, cid: string): string[] {
  const others = [...world.corps.values()].filter((corp) => corp.cid !== cid && !corp.disabled);
  return others.map((corp) => String(corp.cloud));
}
