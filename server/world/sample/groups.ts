/*
 * Sets up the six group chats that the sample begins with, from a table of names, members and
 * settings. Members are given as running numbers and turned into user ids, five groups in the home
 * organisation and one in the partner's. addGroups completes each row to a full group, stores it
 * and then enters the members with their roles. The users have to be in the world before, as the
 * notice copies the owner's name.
 */
import {
  DEFAULT_SETTINGS,
  DEPARTMENT_GROUP,
  INTERNAL_GROUP,
  MANAGER,
  MEMBER,
  OWNER,
  setMember,
} from '../groups';
import type { World } from '../world';
import { corpId, groupId, HOME, PARTNER, userId } from './logins';

const home = (running: number) => userId(HOME, running);
const partner = (running: number) => userId(PARTNER, running);

export const PROJECT = groupId(HOME, 1);
export const DESIGN = groupId(HOME, 2);
export const NEWS = groupId(HOME, 3);
export const BADMINTON = groupId(HOME, 4);
export const LUNCH = groupId(HOME, 5);
/**
 * Number 1 again, without a clash with PROJECT: running numbers count within each cloud.
 */
export const RELEASE = groupId(PARTNER, 1);

/** The owner first; then as many managers as told. */
const GROUPS = [
  {
    id: PROJECT,
    name: '桌面端项目组',
    type: INTERNAL_GROUP,
    managers: 1,
    people: [2, 1, 3, 4, 6, 7, 8, 9, 10, 11, 18, 21].map(home),
    announce: '每天 10:00 站会，线上线下都可以。周四提测，周五不发版。',
  },
  {
    id: DESIGN,
    name: '产品设计讨论',
    type: INTERNAL_GROUP,
    managers: 0,
    people: [10, 11, 19, 1, 2, 3].map(home),
  },
  {
    id: NEWS,
    name: '全员公告',
    type: DEPARTMENT_GROUP,
    managers: 1,
    people: [16, 17, ...Array.from({ length: 15 }, (_, at) => at + 1), 18, 19, 20, 21, 22].map(
      home,
    ),
    settings: { atAll: '1', updateOnly: '1', validate: '1' },
  },
  {
    id: BADMINTON,
    name: '羽毛球群',
    type: INTERNAL_GROUP,
    managers: 0,
    people: [21, 1, 5, 8, 13, 17].map(home),
    announce: '周四 19:00，体育中心 3 号场。',
  },
  {
    id: LUNCH,
    name: 'Lunch & Learn',
    type: INTERNAL_GROUP,
    managers: 1,
    people: [15, 14, 1, 4, 6, 8, 19, 22].map(home),
    settings: { isPublic: '1' },
  },
  {
    id: RELEASE,
    name: 'Release Coordination (Windows and macOS)',
    type: INTERNAL_GROUP,
    managers: 0,
    people: [...[1, 2].map(partner), ...[1, 2, 9, 14].map(home)],
    corp: corpId(PARTNER),
  },
];

export function addGroups(world: World, created: number): void {
  for (const { id, name, type, people, managers, announce = '', settings, corp } of GROUPS) {
    const [owner = ''] = people;
    // A notice carries its editor and time along, and the owner passes for the editor. If the
    // world doesn't know the owner, the name stays empty.
    const notice = {
      editTime: String(created),
      groupNotice: announce,
      editName: world.users.get(owner)?.name ?? '',
      editUid: owner,
    };
    // Without an announcement the field stays an empty string, and no JSON is made. The settings
    // are a fresh copy for each group, in which those of the table win over the defaults.
    const group = {
      id,
      cid: corp ?? corpId(HOME),
      type,
      dept: type === DEPARTMENT_GROUP ? '0' : '',
      name,
      icon: '',
      announce: announce && JSON.stringify(notice),
      members: new Map(),
      left: new Map(),
      settings: { ...DEFAULT_SETTINGS, ...settings },
      memberVersion: 0,
      infoVersion: 1,
      created,
      updated: created,
      dismissed: false,
    };
    world.groups.set(id, group);
    for (const [at, uid] of people.entries()) {
      // With managers 1 in PROJECT, person 2 is the owner, person 1 a manager and the rest
      // members; with 0 nobody but the owner has a role.
      const role = at === 0 ? OWNER : at <= managers ? MANAGER : MEMBER;
      setMember(group, uid, role, created);
    }
  }
}
