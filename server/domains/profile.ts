import type { Call, Endpoints, OpenEndpoints } from '../handler';
import { kick } from '../kicks';
import { notify } from '../notices';
import { Refusal } from '../wire/answer';
import { type Fields, nested, number, text, texts } from '../wire/fields';
import { chainAbove } from '../world/directory';
import { perUser } from '../world/per-user';
import type { User, World } from '../world/world';
import { keepWhole } from './files';
import { digest } from './login';
import { userFields } from './users';

const ALIAS_CHANGED = '15001';

/** Names that a user gives others for himself. */
const aliasesOf = perUser(() => new Map<string, { alias: string; description: string }>());

/** Profile fields of the organisation's own. */
const extrasOf = perUser(() => new Map([['worktag', '']]));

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

function update({ world, me }: Call, fields: Fields): void {
  for (const [field, member] of Object.entries(EDITABLE)) {
    if (fields[field] !== undefined) me[member] = text(fields[field]);
  }
  me.updated = world.now();
}

const item = (key: string, zh: string, modify = '0', dataType = 'Text') => ({
  key,
  data_type: dataType,
  language: { zh },
  modify,
});

/** How the administrators arranged the personal card; its head has the first group. */
const TEMPLATE = [
  { title: '基本信息', items: [item('user_info.name', '姓名'), item('user_info.gender', '性别')] },
  {
    title: '工作',
    items: [
      item('user_info.sign', '个性签名', '1'),
      item('user_custom_info.workstate', '工作状态', '1'),
      item('user_custom_info.worktag', '负责业务', '1'),
      item('user_info.departments', '部门'),
    ],
  },
  {
    title: '联系方式',
    items: [
      item('user_info.mobile', '手机'),
      item('user_info.tel', '座机', '1'),
      item('user_info.email', '邮箱'),
      item('user_info.address', '办公地点', '1'),
    ],
  },
];

interface WorkState {
  key: string;
  val: string;
  editable: string;
  /** End in seconds; -1 for none. */
  until: number;
}

const WORK_STATES: WorkState[] = ['开会中', '专注中', '出差', '休假'].map((val, at) => ({
  key: `default_${at + 1}`,
  val,
  editable: '0',
  until: -1,
}));
const NO_STATE = 'default';

const workOf = perUser(() => ({ states: [...WORK_STATES], current: NO_STATE, made: 0 }));

export function workStateOf(world: World, uid: string): string {
  const { states, current } = workOf(world, uid);
  const state = states.find(({ key }) => key === current);
  const isOver = state && state.until !== -1 && state.until < world.now();
  return isOver ? '' : (state?.val ?? '');
}

const until = (world: World, input: Fields) => {
  const seconds = number(input.expire_in, -1);
  return seconds === -1 ? -1 : world.now() + seconds;
};

const workRecord = ({ world, me }: Call, state: WorkState): Fields => ({
  key: state.key,
  val: state.val,
  editable: state.editable,
  status: workOf(world, me.uid).current === state.key ? '1' : '0',
  expire_in: String(state.until === -1 ? -1 : state.until - world.now()),
  auto: '0',
});

const STRENGTH = '1';

/** Eight to twenty printable characters of three kinds, without the account. */
function refuseWeak(password: string, { account }: User): void {
  const kinds = [/[A-Z]/, /[a-z]/, /\d/, /[^A-Za-z\d]/].filter((kind) => kind.test(password));
  const isFit = /^[\x20-\x7e]{8,20}$/.test(password) && kinds.length >= 3;
  if (!isFit || password.includes(account)) throw new Refusal('10002006', '密码不符合安全要求');
}

/** Other devices have to log in with the new password. */
function sendOthersOff(call: Call): void {
  const { world, hub, me, session } = call;
  const others = hub.of(me.uid).filter((link) => link.session !== session);
  for (const link of others) kick(call, link, 'passwordChanged', session.device);
  for (const other of world.sessions.of(me.uid)) if (other !== session) world.sessions.end(other);
}

export const endpoints: Endpoints = {
  'custom/userinfo': (input, { world, me }) => {
    const user = world.users.get(text(input.target_uid) || me.uid);
    if (!user) throw new Refusal('10003012', '该账号已被删除');
    const departments = user.posts.map(({ dept, title }) => ({
      dept_name: world.depts.get(dept)?.name ?? '',
      pos_name: title,
    }));
    return {
      datas: {
        user_tpl: TEMPLATE,
        user_info: { ...userFields(user), departments },
        user_custom_info: {
          ...Object.fromEntries(extrasOf(world, user.uid)),
          workstate: workStateOf(world, user.uid),
          mobilehide: user === me ? 0 : 1,
        },
        corp_info: { cid: user.cid, cn_name: world.corps.get(user.cid)?.name ?? '' },
      },
    };
  },

  'im/user/update': (input, call) => {
    update(call, { ...input, ...nested(input.user_info) });
  },

  'custom/user/update': (input, call) => {
    update(call, nested(input.user_info));
    const extras = extrasOf(call.world, call.me.uid);
    for (const [key, value] of Object.entries(nested(input.user_custom_info))) {
      extras.set(key, text(value));
    }
  },

  'file/upload_avatar': async (_input, call) => {
    const { fid } = await keepWhole(call);
    update(call, { avatar: fid });
    return { fid, url: call.addresses.file(fid) };
  },

  'im/user/getUid': (input, { world }) => {
    const name = text(input.name);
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
    if (value.alias || value.description) aliases.set(ptg, value);
    else aliases.delete(ptg);
    notify(call, call.me.uid, ALIAS_CHANGED, { datas: { ptg, ...value } });
  },

  'gointerface/client/workState/get': (_input, call) => {
    const { states } = workOf(call.world, call.me.uid);
    const ws = states.map((state) => workRecord(call, state));
    return { datas: { ws, autoSyncSwitch: false, autoSyncCrtls: [] } };
  },

  'gointerface/client/workState/add': (input, call) => {
    const work = workOf(call.world, call.me.uid);
    const val = text(input.val).trim();
    if (!val || val.length > 50) throw new Refusal('10002040', '工作状态不可为空，且不超过50个字');
    work.made += 1;
    const key = `custom_${call.world.now()}${work.made}`;
    const state = { key, val, editable: '1', until: until(call.world, input) };
    work.states.push(state);
    work.current = key;
    return { datas: workRecord(call, state) };
  },

  'gointerface/client/workState/set': (input, call) => {
    const work = workOf(call.world, call.me.uid);
    const key = text(input.key);
    const state = work.states.find((one) => one.key === key);
    if (!state && key !== NO_STATE) throw new Refusal('10002041', '工作状态不存在');
    work.current = key;
    if (!state) return { datas: { key, val: '', editable: '0', status: '1' } };
    const changed = {
      ...state,
      val: (state.editable === '1' && text(input.val)) || state.val,
      until: until(call.world, input),
    };
    work.states = work.states.map((one) => (one === state ? changed : one));
    return { datas: workRecord(call, changed) };
  },

  'gointerface/client/workState/delete': (input, { world, me }) => {
    const work = workOf(world, me.uid);
    const key = text(input.key);
    if (!work.states.some((state) => state.key === key && state.editable === '1')) {
      throw new Refusal('10002041', '工作状态不存在');
    }
    work.states = work.states.filter((state) => state.key !== key);
    if (work.current === key) work.current = NO_STATE;
    return { datas: { delKey: key, curKey: work.current } };
  },

  'gointerface/client/workState/query': (input, { world }) => ({
    datas: { list: texts(input.uids).map((uid) => ({ uid, ws: workStateOf(world, uid) })) },
  }),

  'gointerface/user/batchQuery': (input, { world }) => {
    const list = texts(input.uids).flatMap((uid) => {
      const user = world.users.get(uid);
      const [post] = user?.posts ?? [];
      const [dept] = post && user ? chainAbove(world, user.cid, post.dept) : [];
      return user ? [{ uid, ws: workStateOf(world, uid), dept_name: dept?.name ?? '' }] : [];
    });
    return { datas: { list } };
  },

  'gointerface/apply/mobile': (input, { world, me }) => {
    const user = world.users.get(text(input.target_uid));
    if (!user || user.cid !== me.cid) throw new Refusal('10002042', '仅可查看同事的手机号');
    return { datas: { mobile: user.phone } };
  },

  'gointerface/audit': () => ({}),

  'im/user/pwdconfigure': () => ({ pwd_security_level: STRENGTH }),

  /** Types: "1" only checks the old password, "2" changes it, "3" sets the first own one. */
  'im/user/resetPwd': (input, call) => {
    const { me } = call;
    const { old_password, new_password } = nested(input.user_info);
    const type = text(input.reset_type);
    const isFirst = type === '3' && !me.choseOwnPassword;
    if (!isFirst && text(old_password) !== me.passwordDigest) {
      throw new Refusal('10002012', '原密码错误');
    }
    if (type === '1') return {};
    const password = text(new_password);
    refuseWeak(password, me);
    me.passwordDigest = digest(password);
    me.choseOwnPassword = true;
    sendOthersOff(call);
  },
};

const masked = (email: string) => email.replace(/^(.).*(.@)/, '$1***$2');

function withAccount(input: Fields, world: World): User {
  const account = text(input.account).trim().toLowerCase();
  const user = [...world.users.values()].find((one) => one.account === account);
  if (!user) throw new Refusal('10002011', '账号不存在');
  return user;
}

export const openEndpoints: OpenEndpoints = {
  'im/user/userinfo': (input, { world }) => ({
    datas: { encrypt_email: masked(withAccount(input, world).email) },
  }),
  /** There is no mail here; a known account is all that can be checked. */
  'im/user/resetpwdemail': (input, { world }) => {
    withAccount(input, world);
  },
};
