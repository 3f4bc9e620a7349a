/*
 * Answers clients' questions about companies, departments, posts and people. Most commands take
 * the company from `other_cid` or else the caller's own, look up what is asked and leave out ids
 * they can't find instead of refusing. For companies, departments and posts, the client's mask
 * goes to `items` along with the field names and values. Hidden people are judged by `mayFind`,
 * both in the rows of a department and in the list of hidden colleagues.
 */
import type { Call, Commands } from '../handler';
import { type Fields, isFields, number, records, text, texts } from '../wire/fields';
import { bits, items } from '../wire/items';
import {
  chainAbove,
  childDepts,
  colleagues,
  type Dept,
  membersBelow,
  membersOf,
  ROOT,
} from '../world/directory';
import type { Corp, User } from '../world/world';

const DEPT = bits([
  'cid',
  'dept_id',
  'dept_name',
  'dept_desc',
  'dept_uc',
  'dept_mem_uc',
  'dept_subdivision_num',
  'dept_mem_num',
  'dept_tel',
  'create_time',
  'update_time',
  'fdept_disabled_num',
]);

const POST = bits(['pos_id', 'cid', 'pos_name', 'pos_desc', 'create_time', 'update_time']);

/**
 * Names more fields than `corpFields` fills: the address and the contact data, for example, have
 * no value here.
 */
const CORP = bits([
  'cid',
  'short_name',
  'cn_name',
  'user_card',
  'logo',
  'en_name',
  'nation',
  'province',
  'city',
  'county',
  'addr',
  'corp_type',
  'desp',
  'zipcode',
  'tel',
  'fax',
  'contactor',
  'email',
  'website',
  'reg_capital',
  'user_num',
  'reg_date',
  'slogan',
  'corp_uc',
  'create_time',
  'update_time',
  'union_flag',
]);

/** The most departments that are answered in one request. */
const MOST_DEPTS = 20;

/** What kind of row a client asks for, and how a row says what it is. */
const DEPT_ROW = '1';
const USER_ROW = '2';

/**
 * An empty `other_cid` counts like a missing one.
 */
const corpAsked = (input: Fields, { me }: Call) => text(input.other_cid) || me.cid;

function deptFields(call: Call, dept: Dept): Fields {
  // Both counts come from this one list, so disabled members are part of the total: 12 members of
  // whom 2 are disabled give '12' and '2'.
  const members = membersBelow(call.world, dept.cid, dept.id);
  return {
    cid: dept.cid,
    dept_id: dept.id,
    dept_name: dept.name,
    dept_desc: '',
    dept_uc: '1',
    dept_mem_uc: '1',
    dept_subdivision_num: String(childDepts(call.world, dept.cid, dept.id).length),
    dept_mem_num: String(members.length),
    dept_tel: '',
    create_time: '0',
    update_time: '0',
    fdept_disabled_num: String(members.filter((user) => user.disabled).length),
  };
}

const corpFields = (call: Call, corp: Corp): Fields => ({
  cid: corp.cid,
  short_name: corp.shortName,
  cn_name: corp.name,
  logo: corp.logo,
  en_name: corp.enName,
  user_num: String(colleagues(call.world, corp.cid).length),
  corp_uc: '1',
});

function findDept({ world }: Call, cid: string, id: string): Dept | undefined {
  // The root's id doesn't tell which company is meant, so it is looked up by `cid` instead of
  // among the departments by id.
  if (id === ROOT) return chainAbove(world, cid, ROOT)[0];
  const dept = world.depts.get(id);
  // A department of another company is treated as if it didn't exist, so an id can't be combined
  // with the wrong `cid`.
  return dept?.cid === cid ? dept : undefined;
}

/**
 * The set keeps each title once, in the order of first appearance. '2003' makes ids of these
 * positions, so another order here would give the posts other ids.
 */
function titles({ world }: Call, cid: string): string[] {
  const posts = colleagues(world, cid).flatMap((user) => user.posts);
  return [...new Set(posts.map((post) => post.title))];
}

/** A hidden user can only be found by people of his own departments. */
function mayFind(me: User, user: User): boolean {
  // One shared department is enough, but it must be the very same one: a department above or below
  // doesn't count.
  const depts = new Set(me.posts.map((post) => post.dept));
  return !user.hidden || user.posts.some((post) => depts.has(post.dept));
}

function rowsBelow(call: Call, cid: string, parent: string, type: string): Fields[] {
  const { world, me } = call;
  const depts = childDepts(world, cid, parent).map((dept) => ({
    type: DEPT_ROW,
    order: String(dept.order),
    pid: parent,
    hide_flag: '0',
    sync_data: { dept_data: { dept_id: dept.id, dept_name: dept.name } },
  }));
  // Hidden users stay in the rows and are only marked, so the client has to look at `hide_flag`.
  // Their order starts at 1, apart from that of the departments.
  const users = membersOf(world, cid, parent).map((user, at) => ({
    type: USER_ROW,
    order: String(at + 1),
    pid: parent,
    hide_flag: mayFind(me, user) ? '0' : '1',
    sync_data: { user_data: { uid: user.uid, name: user.name } },
  }));
  // '1' gives departments only and '2' users only. Any other type, or none, gives both,
  // departments first.
  return [...(type === USER_ROW ? [] : depts), ...(type === DEPT_ROW ? [] : users)];
}

export const commands: Commands = {
  '2000': (input, call) => {
    const cid = corpAsked(input, call);
    const depts = [...call.world.depts.values()].filter((dept) => dept.cid === cid);
    return { dept_num: String(depts.length) };
  },

  '2001': (input, call) => {
    // Unknown companies are dropped, so clients must match answers by `cid`, not by position.
    const corps = texts(input.cids).flatMap((cid) => {
      const corp = call.world.corps.get(cid);
      return corp ? [{ cid, datas: items(CORP, text(input.mask), corpFields(call, corp)) }] : [];
    });
    return { corps };
  },

  '2002': () => ({ roles: [] }),

  '2003': (input, call) => {
    const cid = corpAsked(input, call);
    // Titles A, B, A become post '1' for A and '2' for B.
    const posts = titles(call, cid).map((title, at) => {
      const fields = { pos_id: String(at + 1), cid, pos_name: title, pos_desc: '' };
      return { datas: items(POST, text(input.mask), fields) };
    });
    return { post_datas: posts };
  },

  '2004': (input, call) => {
    const cid = corpAsked(input, call);
    // The cut comes before the lookup, so unknown ids use up places: if 3 of the first 20 aren't
    // found, 17 departments are answered, however many ids follow.
    const depts = texts(input.dept_ids)
      .slice(0, MOST_DEPTS)
      .flatMap((id) => findDept(call, cid, id) ?? [])
      .map((dept) => ({
        dept_id: dept.id,
        datas: items(DEPT, text(input.mask), deptFields(call, dept)),
      }));
    return { depts };
  },

  '2005': (input, call) => {
    const relations = texts(input.dept_ids).flatMap((id) => {
      const dept = findDept(call, corpAsked(input, call), id);
      return dept ? [{ dept_id: dept.id, parent_id: dept.parent }] : [];
    });
    return { relations };
  },

  '2006': (input, call) => {
    const cid = corpAsked(input, call);
    // The rows of all parents asked for come in one flat list; `pid` tells them apart.
    const datas = texts(input.ids).flatMap((id) => rowsBelow(call, cid, id, text(input.type)));
    return { datas, other_cid: text(input.other_cid), res: { cid: call.me.cid } };
  },

  '2009': (input, { world, me }) => {
    // Without `corp_user`, the caller asks about himself. An unknown user gets an empty list, not
    // a refusal.
    const asked = isFields(input.corp_user) ? text(input.corp_user.uid) : me.uid;
    const user = world.users.get(asked);
    // One chain for each post, so a person with two posts gets two.
    const lists = (user?.posts ?? []).map((post) => ({
      dept_id: post.dept,
      depts: chainAbove(world, user?.cid ?? '', post.dept).map((dept) => ({
        dept_id: dept.id,
        dept_name: dept.name,
      })),
    }));
    return { dept_list: lists };
  },

  '2013': (input, { world }) => {
    // One result for each person asked about, in the same order. Results carry no uid, so an
    // unknown person must still get an empty one, or the rest would move up.
    const results = records(input.corp_users).map((asked) => {
      const posts = world.users.get(text(asked.uid))?.posts ?? [];
      return { pos_datas: posts.map(({ dept, title }) => ({ dept_id: dept, pos_name: title })) };
    });
    return { results };
  },

  /** In this command, the type of a row is a number instead of a text. */
  '2018': (input, { world, me }) => {
    const hidden = colleagues(world, me.cid)
      .filter((user) => user.hidden && mayFind(me, user))
      .map((user) => ({ type: 2, sync_data: { user_data: { uid: user.uid, name: user.name } } }));
    // This is a position, not a count, and is itself excluded: from 10 to 30 gives 20 rows, at 10
    // to 29.
    const end = number(input.end_iterator, 1000);
    return { datas: hidden.slice(number(input.begin_iterator), end) };
  },
};
