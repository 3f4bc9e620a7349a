/*
 * Shows personal cards, changes the caller's own profile and keeps the names that a user gives to
 * others. Changes to the user record, a new avatar included, pass through update, which writes
 * only the members listed in EDITABLE. Fields of the organisation's own live in a separate map for
 * each user. The card puts both together with the template that arranges them.
 */
import type { Call, Endpoints } from '../handler';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, nested, text, texts } from '../wire/fields';
import { chainAbove } from '../world/directory';
import { aliasesOf, changeUser } from '../world/keepings';
import { perUser } from '../world/per-user';
import type { User } from '../world/world';
import { checkPortrait, keepPortrait } from './files';
import { userFields } from './users';
import { workStateOf } from './work-state';

const ALIAS_CHANGED = '15001';

/** Profile fields of the organisation's own. */
const extrasOf = perUser(() => new Map([['worktag', '']]), 'profile extras');

/** Field of the profile -> member of the user record that a user may change himself. */
const EDITABLE = {
  en_name: 'enName',
  enname: 'enName',
  gender: 'gender',
  email: 'email',
  avatar: 'avatar',
  desp: 'introduction',
  tel: 'tel',
  address: 'address',
  sign: 'sign',
} as const satisfies Record<string, keyof User>;

async function update(call: Call, fields: Fields): Promise<void> {
  const { world, me } = call;
  // The portrait is checked before anything is written, so a refusal leaves the whole profile
  // unchanged.
  await checkPortrait(call, text(fields.avatar));
  // The time is set even if none of the known fields was sent.
  const changes: Partial<User> = { updated: world.now() };
  // The loop runs over the permitted fields and not over the input, so a uid or an account sent
  // along never reaches the record. If both en_name and enname are given, enname wins because it
  // comes later.
  for (const [field, member] of Object.entries(EDITABLE)) {
    // A field that was not sent keeps its value, while an empty text is stored and so clears it.
    if (fields[field] !== undefined) changes[member] = text(fields[field]);
  }
  changeUser(world, me, changes);
}

const item = (key: string, zh: string, en: string, modify = '0', dataType = 'Text') => ({
  key,
  data_type: dataType,
  language: { zh, en },
  modify,
});

/** How the administrators arranged the personal card; its head has the first group. */
const TEMPLATE = [
  {
    title: '基本信息',
    items: [item('user_info.name', '姓名', 'Name'), item('user_info.gender', '性别', 'Gender')],
  },
  {
    title: '工作',
    items: [
      item('user_info.sign', '个性签名', 'Motto', '1'),
      item('user_custom_info.workstate', '工作状态', 'Status', '1'),
      item('user_custom_info.worktag', '负责业务', 'Duties', '1'),
      item('user_info.departments', '部门', 'Dept'),
    ],
  },
  {
    title: '联系方式',
    items: [
      item('user_info.mobile', '手机', 'Mobile'),
      item('user_info.tel', '座机', 'Phone', '1'),
      item('user_info.email', '邮箱', 'Email'),
      item('user_info.address', '办公地点', 'Office', '1'),
    ],
  },
];

/** Who works in the same department sees a phone number without asking for it; a robot has none. */
const isNear = (one: User, other: User): boolean =>
  one.isBot || one.posts.some(({ dept }) => other.posts.some((post) => post.dept === dept));

export const endpoints: Endpoints = {
  'custom/userinfo': (input, { world, me }) => {
    // Without a target the caller gets his own card.
    const user = world.users.get(text(input.target_uid) || me.uid);
    if (!user) throw new Refusal('10003012', '该账号已被删除');
    const departments = user.posts.map(({ dept, title }) => ({
      dept_name: world.depts.get(dept)?.name ?? '',
      pos_name: title,
    }));
    // The extras are spread first because users may store any key there. The work state and
    // mobilehide that are worked out here thus win over extras of the same name. A phone number is
    // marked as hidden with 1, unless isNear gives 0.
    return {
      datas: {
        user_tpl: TEMPLATE,
        user_info: { ...userFields(user), departments },
        user_custom_info: {
          ...Object.fromEntries(extrasOf(world, user.uid)),
          workstate: workStateOf(world, user.uid),
          mobilehide: isNear(user, me) ? 0 : 1,
        },
        corp_info: { cid: user.cid, cn_name: world.corps.get(user.cid)?.name ?? '' },
      },
    };
  },

  'im/user/update': async (input, call) => {
    // The fields may stand in the input itself or in its user_info. If one is in both places, the
    // value in user_info is used.
    await update(call, { ...input, ...nested(input.user_info) });
  },

  'custom/user/update': async (input, call) => {
    // The profile goes first: if the portrait is refused, the extras below stay untouched as well.
    await update(call, nested(input.user_info));
    const extras = extrasOf(call.world, call.me.uid);
    for (const [key, value] of Object.entries(nested(input.user_custom_info))) {
      extras.set(key, text(value));
    }
  },

  'file/upload_avatar': async (_input, call) => {
    const { fid } = await keepPortrait(call);
    // The new file takes the same way as an avatar sent by id, so checkPortrait also applies to
    // it.
    await update(call, { avatar: fid });
    return { fid, url: call.addresses.file(fid) };
  },

  'im/user/getUid': (input, { world }) => {
    const name = text(input.name);
    // The text must equal a name or an account in full. If several users share a name, the first
    // in the map is returned.
    const user = [...world.users.values()].find((one) => [one.name, one.account].includes(name));
    if (!user) throw new Refusal('10003012', '用户不存在');
    return { datas: { uid: user.uid } };
  },

  'gointerface/alias/list': (_input, { world, me }) => ({
    datas: [...aliasesOf(world, me.uid)].map(([ptg, alias]) => ({ ptg, ...alias })),
  }),

  'gointerface/alias/set': (input, call) => {
    const aliases = aliasesOf(call.world, call.me.uid);
    const ptg = text(input.ptg);
    const value = { alias: text(input.alias).trim(), description: text(input.description) };
    // An entry stays as long as either the alias or the description has text; only clearing both
    // removes it. Spaces alone do not count as an alias, since it is trimmed above.
    if (value.alias || value.description) aliases.set(ptg, value);
    else aliases.delete(ptg);
    // This goes to the caller himself, as aliases are his own. A removal is told in the same form,
    // with both texts empty.
    notify(call, call.me.uid, ALIAS_CHANGED, { datas: { ptg, ...value } });
  },

  'gointerface/user/batchQuery': (input, { world }) => {
    const list = texts(input.uids).flatMap((uid) => {
      const user = world.users.get(uid);
      // Only the first post counts here. Somebody without a post is still listed, with an empty
      // department name, whereas an unknown uid is left out.
      const [post] = user?.posts ?? [];
      const [dept] = post && user ? chainAbove(world, user.cid, post.dept) : [];
      return user ? [{ uid, ws: workStateOf(world, uid), dept_name: dept?.name ?? '' }] : [];
    });
    return { datas: { list } };
  },

  'gointerface/apply/mobile': (input, { world, me }) => {
    const user = world.users.get(text(input.target_uid));
    // An unknown user and one of another organisation get the same refusal, so the answer does not
    // tell them apart.
    if (!user || user.cid !== me.cid) throw new Refusal('10002042', '仅可查看同事的手机号');
    return { datas: { mobile: user.phone } };
  },

  'gointerface/audit': () => ({}),
};
