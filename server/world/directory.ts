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
export interface Post {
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

export function childDepts(world: World, cid: string, parent: string): Dept[] {
  return [...world.depts.values()].filter((dept) => dept.cid === cid && dept.parent === parent);
}

export function colleagues(world: World, cid: string): User[] {
  return [...world.users.values()].filter((user) => user.cid === cid && !user.isBot);
}

export function isBelow(world: World, deptId: string, ancestor: string): boolean {
  if (ancestor === ROOT || deptId === ancestor) return true;
  const dept = world.depts.get(deptId);
  return dept !== undefined && isBelow(world, dept.parent, ancestor);
}

/** Everybody in a department or below it. */
export function membersBelow(world: World, cid: string, deptId: string): User[] {
  return colleagues(world, cid).filter((user) =>
    user.posts.some((post) => isBelow(world, post.dept, deptId)),
  );
}

/** The clouds of the organisations that this one is connected with. */
export function partnerClouds(world: World, cid: string): string[] {
  const others = [...world.corps.values()].filter((corp) => corp.cid !== cid && !corp.disabled);
  return others.map((corp) => String(corp.cloud));
}
