/*
 * Fills a world with two sample organisations, their departments and people, a bot, and the
 * contacts between the two. The tables refer to one another by small running numbers, which
 * corpId, deptId and userId turn into ids together with the number of the organisation's cloud.
 * addPeople stores each organisation, then its departments, then its people, whose avatars are
 * drawn and filed on the way. The bot and the contacts come after both organisations. Everybody
 * shares one password digest, and a few special accounts differ in their login flags.
 */
import { createHash } from 'node:crypto';
import { connect } from '../contacts';
import type { User } from '../directory';
import type { World } from '../world';
import { plainAccount } from './account';
import { corpId, deptId, HOME, PARTNER, SAMPLE, SPECIAL_ACCOUNTS, userId } from './logins';
import { type Looks, portrait } from './portrait';

/** Number, parent (0: the organisation), name. */
type DeptRow = [number, number, string];

/**
 * The numbers start afresh in each organisation, and a parent is a number from the same list: 3
 * lies under 2, which lies under 1. The place in the list becomes the order in which the
 * departments are sorted, so moving a row changes it.
 */
const DEPTS: Record<number, DeptRow[]> = {
  [HOME]: [
    [1, 0, '产品研发中心'],
    [2, 1, '客户端部'],
    [3, 2, '桌面端组'],
    [4, 2, '移动端组'],
    [5, 1, '服务端部'],
    [6, 1, '质量部'],
    [7, 0, '设计部'],
    [8, 0, '市场与销售中心'],
    [9, 8, '华东区'],
    [10, 8, 'Overseas Sales'],
    [11, 0, '人事行政部'],
  ],
  [PARTNER]: [
    [1, 0, 'Studio'],
    [2, 0, 'Client Partners'],
  ],
};

/**
 * The running number must be unique within its organisation, since the uid, phone and staff number
 * are all made from it: 1 at HOME gives the phone 13800000001 and the staff number 1001. The
 * department is a number from DEPTS of the same organisation. An empty English name falls back to
 * the name.
 */
type PersonRow = [
  running: number,
  account: string,
  name: string,
  enName: string,
  gender: '0' | '1',
  dept: number,
  title: string,
  sign?: string,
];

const { twoCorps, firstLogin, newDevice } = SPECIAL_ACCOUNTS;

/**
 * The account twoCorps stands in both lists and so becomes two users with a uid each. At HOME the
 * number 90 belongs to the bot, which is added later and would take the place of a person who had
 * it.
 */
const PEOPLE: Record<number, PersonRow[]> = {
  [HOME]: [
    [1, SAMPLE.account, '张三', 'Zhang San', '1', 3, '高级工程师', '先让它跑起来，再让它跑得好'],
    [2, 'lisi', '李四', 'Li Si', '1', 3, '组长', '周五不发版'],
    [3, 'wangxiaoming', '王小明', 'Wang Xiaoming', '1', 3, '工程师'],
    [4, 'noah.fischer', 'Noah Fischer', '', '1', 3, 'Engineer', 'Berlin, UTC+1'],
    [5, 'chenxiaofeng', '陈晓峰', 'Chen Xiaofeng', '1', 4, '组长'],
    [6, 'priya.nair', 'Priya Nair', '', '0', 4, 'Engineer'],
    [7, 'huangzhiyuan', '黄志远', 'Huang Zhiyuan', '1', 5, '架构师', '接口先行'],
    [8, 'wuting', '吴婷', 'Wu Ting', '0', 5, '工程师'],
    [9, 'fengxue', '冯雪', 'Feng Xue', '0', 6, '测试经理', '能复现的就不是玄学'],
    [10, newDevice, '赵敏', 'Zhao Min', '0', 7, '设计总监'],
    [11, 'linzihan', '林子涵', 'Lin Zihan', '0', 7, '视觉设计师'],
    [12, 'sunyue', '孙悦', 'Sun Yue', '0', 9, '区域经理'],
    [13, 'zhoukai', '周凯', 'Zhou Kai', '1', 9, '客户经理'],
    [14, 'olivia.martin', 'Olivia Martin', '', '0', 10, 'Head of Overseas Sales'],
    [15, 'daniel.kim', 'Daniel Kim', '', '1', 10, 'Account Manager'],
    [16, 'zhengjie', '郑洁', 'Zheng Jie', '0', 11, '人事经理'],
    [17, 'xupeng', '徐鹏', 'Xu Peng', '1', 11, '行政主管'],
    [18, 'hewei', '何伟', 'He Wei', '1', 1, '研发负责人'],
    [19, twoCorps, '周宁', 'Zoe Zhou', '0', 7, '设计顾问'],
    [20, firstLogin, '许安然', 'Xu Anran', '0', 5, '实习生'],
    [21, 'chenguoqiang', '陈国强', 'Chen Guoqiang', '1', 6, '测试工程师', '周四羽毛球，缺人'],
    [22, 'aleksandra', 'Aleksandra Wojciechowska-Brzęczyszczykiewicz', '', '0', 10, 'Partnerships'],
  ],
  [PARTNER]: [
    [1, 'emma.brown', 'Emma Brown', '', '0', 2, 'Partner'],
    [2, 'lucas.weber', 'Lucas Weber', '', '1', 1, 'Product Designer'],
    [3, 'mei.tanaka', 'Mei Tanaka', '', '0', 1, 'Illustrator'],
    [4, twoCorps, 'Zoe Zhou', '', '0', 1, 'Consultant'],
  ],
};

/** Who knows whom across the two organisations. */
const CONTACTS: [home: number, partner: number][] = [
  [1, 1],
  [1, 2],
  [2, 1],
  [10, 1],
  [14, 1],
];

const ASSISTANT = 'assistant';

const INK = '#2b2430';
const BROWN = '#5a3a28';
const FAIR = '#c98f4a';
const GREY = '#8b8b95';
/**
 * Names and colours are matched by position, so a new one has to go into the same place in both
 * lists.
 */
const [BLUE, ROSE, MINT, LILAC, SKY, SAND, STONE] = [
  '#dfe8fb',
  '#f9dfd6',
  '#d8efec',
  '#ece4fb',
  '#d9f0fa',
  '#fdeadb',
  '#e5e9f0',
];
const [NAVY, COBALT, CORAL, TEAL, VIOLET] = ['#2f4a6d', '#3f6fd8', '#e0705c', '#3a9a92', '#8a6fd6'];

/** By account. Who isn't here has chosen no picture, as happens in every organisation. */
const LOOKS: Record<string, Looks> = {
  [SAMPLE.account]: { hair: 'short', colour: INK, ground: BLUE, shirt: COBALT },
  lisi: { hair: 'parted', colour: INK, ground: MINT, shirt: NAVY, glasses: true },
  'noah.fischer': { hair: 'curly', colour: FAIR, ground: SAND, shirt: TEAL },
  chenxiaofeng: { hair: 'short', colour: INK, ground: LILAC, shirt: VIOLET, glasses: true },
  'priya.nair': { hair: 'long', colour: INK, ground: SAND, shirt: CORAL, skin: '#b97f58' },
  huangzhiyuan: { hair: 'bald', colour: GREY, ground: STONE, shirt: NAVY, glasses: true },
  wuting: { hair: 'bob', colour: BROWN, ground: SKY, shirt: TEAL },
  fengxue: { hair: 'bun', colour: INK, ground: ROSE, shirt: VIOLET },
  [newDevice]: { hair: 'long', colour: INK, ground: ROSE, shirt: COBALT },
  linzihan: { hair: 'bob', colour: INK, ground: LILAC, shirt: CORAL, glasses: true },
  sunyue: { hair: 'parted', colour: BROWN, ground: MINT, shirt: CORAL },
  'olivia.martin': { hair: 'long', colour: FAIR, ground: SKY, shirt: NAVY },
  'daniel.kim': { hair: 'parted', colour: INK, ground: STONE, shirt: TEAL },
  zhengjie: { hair: 'bun', colour: BROWN, ground: SAND, shirt: COBALT, glasses: true },
  hewei: { hair: 'short', colour: GREY, ground: BLUE, shirt: NAVY, skin: '#e3b08c' },
  [twoCorps]: { hair: 'curly', colour: INK, ground: LILAC, shirt: TEAL },
  'emma.brown': { hair: 'bob', colour: FAIR, ground: LILAC, shirt: NAVY },
  'lucas.weber': { hair: 'curly', colour: BROWN, ground: MINT, shirt: CORAL, glasses: true },
  'mei.tanaka': { hair: 'bun', colour: INK, ground: ROSE, shirt: VIOLET },
};

/**
 * MD5 of the sample password in hex, which addPerson gives to everybody as the password digest.
 */
export const digest = createHash('md5').update(SAMPLE.password).digest('hex');

/**
 * Makes a user from a row and stores it under its uid. The defaults of plainAccount are spread
 * first, so that the fields after them win. What it returns is the very object in the world, which
 * is why addPeople can still change the bot afterwards.
 */
function addPerson(world: World, cloud: number, row: PersonRow): User {
  const [running, account, name, enName, gender, dept, title, sign = ''] = row;
  const uid = userId(cloud, running);
  const isHome = cloud === HOME;
  // Only the account firstLogin hasn't chosen a password of its own, and only newDevice has new
  // devices checked. Both go by account and not by number.
  const user: User = {
    ...plainAccount(),
    uid,
    cid: corpId(cloud),
    account,
    areaCode: isHome ? SAMPLE.areaCode : '49',
    phone: String((isHome ? 13_800_000_000 : 1_512_000_000) + running),
    email: `${account}@${isHome ? 'mingyuan' : 'harbourvale'}.example`,
    name,
    enName: enName || name,
    gender,
    sign,
    avatar: addPicture(world, uid, account),
    tel: isHome ? `021-5550 ${1000 + running}` : '',
    address: isHome ? '上海市徐汇区漕溪北路 88 号' : 'Am Sandtorkai 40, Hamburg',
    staffId: String(1000 + running),
    posts: [{ dept: deptId(cloud, dept), title }],
    passwordDigest: digest,
    choseOwnPassword: account !== firstLogin,
    checksNewDevices: account === newDevice,
  };
  world.users.set(uid, user);
  return user;
}

/**
 * Gives the id of the stored picture, or an empty string for an account without an entry in LOOKS.
 * The file is named by uid as well as account, so the person in both organisations gets one file
 * for each of the two users, drawn from the same looks.
 */
function addPicture(world: World, uid: string, account: string): string {
  const looks = LOOKS[account];
  if (!looks) return '';
  const picture = Buffer.from(portrait(looks));
  return world.files.addMade(`avatar-${uid}`, `${account}.svg`, 'image/svg+xml', picture).fid;
}

export function addPeople(world: World): void {
  const corps = [
    { cloud: HOME, name: '明远科技有限公司', shortName: '明远科技', enName: 'Mingyuan Technology' },
    {
      cloud: PARTNER,
      name: 'Harbour & Vale Design',
      shortName: 'Harbour & Vale',
      enName: 'Harbour & Vale Design',
    },
  ];
  for (const corp of corps) {
    const cid = corpId(corp.cloud);
    world.corps.set(cid, { ...corp, cid, logo: '', disabled: false });
    // entries() counts from 0 while the order starts at 1. The running number isn't used for the
    // order.
    for (const [order, [running, above, name]] of (DEPTS[corp.cloud] ?? []).entries()) {
      const id = deptId(corp.cloud, running);
      // Parent 0 is the organisation itself and stays '0'. Any other number becomes a full
      // department id of the same organisation.
      const parent = above ? deptId(corp.cloud, above) : '0';
      world.depts.set(id, { id, cid, parent, name, order: order + 1 });
    }
    for (const row of PEOPLE[corp.cloud] ?? []) addPerson(world, corp.cloud, row);
  }
  // It answers everybody, and has no place in the directory.
  const bot = addPerson(world, HOME, [
    90,
    ASSISTANT,
    'Pellin 助手',
    'Pellin Assistant',
    '1',
    1,
    '',
  ]);
  // Changes the stored user in place. The row had to name a department and a gender of '0' or '1',
  // and addPerson derived a phone, an address and the like from it. All that is taken back here,
  // and without posts the bot belongs to no department.
  Object.assign(bot, {
    isBot: true,
    posts: [],
    gender: '99',
    phone: '',
    email: '',
    tel: '',
    address: '',
  });
  // The pairs are running numbers, HOME first: [10, 1] joins number 10 there with number 1 at
  // PARTNER. It runs last, when the users of both sides are stored.
  for (const [one, other] of CONTACTS) connect(world, userId(HOME, one), userId(PARTNER, other));
}
