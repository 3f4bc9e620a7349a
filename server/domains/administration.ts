/*
 * Answers the administrators' questions about departments, people and groups, within the caller's
 * own organisation. The `audit` and `corpmanage` paths share the same helpers, which choose
 * departments or users first and then turn them into the fields that clients read. A request
 * without a department means the root. Separately, `isEchoed` recognises by path the requests that
 * get their own input back.
 */
import type { Call, Endpoints } from '../handler';
import { findPeople, keywordOf, page } from '../hits';
import { type Fields, text, texts } from '../wire/fields';
import {
  childDepts,
  colleagues,
  type Dept,
  isBelow,
  membersBelow,
  ROOT,
  type User,
} from '../world/directory';

/** What the pages of administrators ask about the organisation. */

function deptFields({ world, me }: Call, { id, name }: Dept): Fields {
  // Numbers go out as strings, and both are counted within the caller's `cid`.
  return {
    did: id,
    name,
    user_num: String(membersBelow(world, me.cid, id).length),
    dept_num: String(childDepts(world, me.cid, id).length),
  };
}

const deptsBelow = (input: Fields, call: Call): Fields[] =>
  childDepts(call.world, call.me.cid, text(input.did) || ROOT).map((dept) =>
    deptFields(call, dept),
  );

const userFields = ({ addresses }: Call, { uid, name, avatar, disabled }: User): Fields => ({
  uid,
  name,
  furl: addresses.file(avatar),
  status: disabled ? '0' : '1',
});

function usersOf(input: Fields, call: Call): Fields[] {
  // Only people with a post directly in this department are listed, once each even with several
  // posts; those further down appear under their own department.
  const wanted = text(input.did) || ROOT;
  return colleagues(call.world, call.me.cid)
    .filter(({ posts }) => posts.some(({ dept }) => dept === wanted))
    .map((user) => userFields(call, user));
}

function deptAsked(input: Fields, { world, me }: Call): Dept[] {
  const id = text(input.did) || ROOT;
  const name = world.corps.get(me.cid)?.name ?? '';
  // The root is made up here from the organisation's name instead of being looked up among the
  // departments.
  if (id === ROOT) return [{ id, cid: me.cid, parent: '', name, order: 0 }];
  const dept = world.depts.get(id);
  // An unknown department and one of another organisation look alike: an empty list, not a
  // refusal.
  return dept?.cid === me.cid ? [dept] : [];
}

/**
 * Something must follow the slash: `v1/log/x` matches, `log/` does not, nor does `v10/log/x`, as
 * the version has one digit. `audit/struct/dept` matches too, so `endpoints` must be consulted
 * before `isEchoed` for its answers to be reached.
 */
const CONSOLES =
  /^(v\d\/)?(audit|cloud|corpconfig|corpmanage|enterpriseMail|erasure|ldap|log|meetingroom|notice|sms|task)\/./;
/**
 * The name must end or go on with a slash, so `im/worktable/appList` matches but `im/worktables`
 * does not.
 */
const APPS_AND_GROUPS = /^(v\d\/)?im\/(group\/share|officialaccount|workportal|worktable)(\/|$)/;
const OTHERS =
  /^(file\/(delete|query)|im\/user\/resetpwd|search\/(dept|group(\/members)?)|v1\/getUserInfo)$/;

/**
 * Requests of the administrators' consoles that the sample organisation has no data for. They are
 * answered with what was sent.
 */
export const isEchoed = (path: string): boolean =>
  [CONSOLES, APPS_AND_GROUPS, OTHERS].some((paths) => paths.test(path));

export const endpoints: Endpoints = {
  'audit/struct/dept': (input, call) => ({ datas: deptsBelow(input, call) }),
  'audit/struct/user': (input, call) => ({ datas: usersOf(input, call) }),

  'audit/struct/search': (input, call) => {
    const { world, me } = call;
    const depts = texts(input.did);
    // Without departments everybody is meant; otherwise one post under one of the wanted
    // departments is enough.
    const isMeant = ({ posts }: User) =>
      depts.length === 0 ||
      posts.some(({ dept }) => depts.some((wanted) => isBelow(world, dept, wanted)));
    const found = findPeople(colleagues(world, me.cid).filter(isMeant), keywordOf(input));
    const corp_name = world.corps.get(me.cid)?.name ?? '';
    const hits = page(found, input, 100).map((user) => ({
      ...userFields(call, user),
      cid: user.cid,
      corp_name,
    }));
    return { datas: { hits } };
  },

  'corpmanage/getdeptinfo': (input, call) => ({
    datas: deptAsked(input, call).map((dept) => deptFields(call, dept)),
  }),
  'corpmanage/getdeptlist': (input, call) => ({ datas: deptsBelow(input, call) }),
  'corpmanage/getuserlist': (input, call) => ({ datas: usersOf(input, call) }),

  'corpmanage/getgroupuserlist': (input, call) => {
    const { world, me } = call;
    const group = world.groups.get(text(input.group_id));
    // A group that is missing or belongs to another organisation has no members here.
    const members = group?.cid === me.cid ? [...group.members.keys()] : [];
    const users = members.flatMap((uid) => world.users.get(uid) ?? []);
    return { datas: users.map((user) => userFields(call, user)) };
  },
};
