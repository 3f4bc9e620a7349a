/*
 * Lets users find people in the companies of this world and keep contacts outside their own.
 * Searches pick a set of people, match them with the keyword and answer one page with `personHit`.
 * The relations in `contactsOf` have a status, so a relation alone doesn't make a contact:
 * `isContact` decides that. Adding and removing change the relation first and then tell both
 * users.
 */
import type { Call, Commands, Endpoints } from '../handler';
import { findPeople, keywordOf, page, personHit } from '../hits';
import { passThrough } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, number, text, texts } from '../wire/fields';
import { bits, items } from '../wire/items';
import { ask, CONTACT, contactsOf, isContact, part } from '../world/contacts';
import { colleagues } from '../world/directory';
import type { Corp } from '../world/world';

const RELATION = bits([
  'uid',
  'exuid',
  'ex_cloud_id',
  'ex_plean',
  'verify_status',
  'create_time',
  'update_time',
]);

const CONTACTS_CHANGED = '5001';
const ADDED = '50011';
const REMOVED = '50012';

/** Tells both sides, so that their open windows follow. */
function tellBoth({ hub, me }: Call, other: string, event: string): void {
  // Each side is told the other's id: if A adds B, A receives B and B receives A.
  passThrough(hub, me.uid, CONTACTS_CHANGED, { event, datas: { ex_uid: other } });
  passThrough(hub, other, CONTACTS_CHANGED, { event, datas: { ex_uid: me.uid } });
}

const corpHit = ({ world }: Call, corp: Corp): Fields => ({
  cid: corp.cid,
  cn_name: corp.name,
  user_num: String(colleagues(world, corp.cid).length),
});

/**
 * `total` is counted before the page is cut, so it can be larger than the number of hits.
 */
function foundIn(call: Call, corp: Corp, input: Fields): Fields {
  const { world, me } = call;
  const found = findPeople(colleagues(world, corp.cid), keywordOf(input));
  return {
    cid: corp.cid,
    cn_name: corp.name,
    total: String(found.length),
    hits: page(found, input, 5).map((user) => personHit(world, me, user)),
  };
}

export const commands: Commands = {
  '2015': (input, { world, me }) => {
    // Only relations whose status equals the one asked for are listed, so requests and contacts
    // are fetched separately.
    const users = [...contactsOf(world, me.uid)]
      .filter(([, relation]) => relation.status === text(input.verify_status))
      .map(([exuid, relation]) => {
        // The cloud is found by way of the other user's company; if either is unknown, it becomes
        // '0'.
        const fields = {
          uid: me.uid,
          exuid,
          ex_cloud_id: String(world.corps.get(world.users.get(exuid)?.cid ?? '')?.cloud ?? 0),
          ex_plean: relation.note,
          verify_status: relation.status,
          create_time: String(relation.created),
          update_time: String(relation.updated),
        };
        return { uid: me.uid, datas: items(RELATION, text(input.mask), fields) };
      });
    return { users };
  },

  '2016': (input, { world, me }) => {
    // Each uid asked about gets an answer in the same order, '0' included.
    const checked = texts(input.uids).map((uid) => ({
      uid,
      is_ex_contactor: isContact(world, me.uid, uid) ? '1' : '0',
    }));
    return { check_ret: checked };
  },
};

export const endpoints: Endpoints = {
  'cloud/cluster': (_input, call) => {
    const corps = [...call.world.corps.values()].map((corp) => corpHit(call, corp));
    // `corpHit` gives its count as text, so it is turned back before adding: '40' and '25' make
    // 65, not '4025'. The caller's own company is included.
    const people = corps.reduce((sum, corp) => sum + number(corp.user_num), 0);
    const cluster = { cluster_name: '合作企业', cluster_user_num: String(people) };
    return { datas: { ...cluster, corp_list: corps } };
  },

  'cloud/cluster/list': (input, call) => {
    // Both sides are put in lower case, so 'north' finds 'North'.
    const corps = [...call.world.corps.values()].filter((corp) =>
      corp.name.toLowerCase().includes(keywordOf(input).toLowerCase()),
    );
    return { datas: page(corps, input, 5).map((corp) => corpHit(call, corp)) };
  },

  'cloud/search/user': (input, call) => {
    const groups = [...call.world.corps.values()].map((corp) => foundIn(call, corp, input));
    // Companies without a match are dropped. `total` is a text, so it must be compared with '0',
    // not with 0.
    return { datas: groups.filter((group) => group.total !== '0') };
  },

  'cloud/search/corp/user': (input, call) => {
    // Unlike the search across all companies, this one also answers with a total of '0' if nobody
    // matches.
    const corp = call.world.corps.get(text(input.target_cid));
    if (!corp) throw new Refusal('10009301', '企业不存在');
    return { datas: foundIn(call, corp, input) };
  },

  'cloud/search/contactor': (input, { world, me }) => {
    // Leaves out people whose relation isn't that of a contact, and then those who are no longer
    // among the users.
    const contacts = [...contactsOf(world, me.uid).keys()]
      .filter((uid) => isContact(world, me.uid, uid))
      .flatMap((uid) => world.users.get(uid) ?? []);
    const found = findPeople(contacts, keywordOf(input));
    return { datas: { hits: page(found, input, 5).map((user) => personHit(world, me, user)) } };
  },

  'cloud/contactor/add': (input, call) => {
    const { world, me } = call;
    const other = world.users.get(text(input.contactor_uid));
    if (!other || other.disabled) throw new Refusal('10009324', '该用户不存在或已停用');
    if (other.cid === me.cid) throw new Refusal('10009324', '对方是你的同事，无需添加');
    // Adding a contact again succeeds at once, without a new request or notice.
    if (isContact(world, me.uid, other.uid)) return {};
    // `ask` has already run when this refuses: the refusal tells the client to wait and undoes
    // nothing. Only when the answer is CONTACT do both sides hear of it.
    if (ask(world, me.uid, other.uid, text(input.text)) !== CONTACT) {
      throw new Refusal('10009322', '验证申请已发送，等待对方同意');
    }
    tellBoth(call, other.uid, ADDED);
  },

  'cloud/contactor/remove': (input, call) => {
    const other = text(input.contactor_uid);
    if (!isContact(call.world, call.me.uid, other))
      throw new Refusal('10009325', '对方不是你的联系人');
    // The relation ends before the notice goes out, so a window that reloads on the notice finds
    // the new state.
    part(call.world, call.me.uid, other);
    tellBoth(call, other, REMOVED);
  },
};
