import type { World } from '../../world';
import { plainAccount } from '../account';
import { CORPORATION, corpId, deptId, SAMPLE, userId } from '../logins';
import { nameOf } from './names';

const CLOUD = 77;
const PEOPLE = 50_000;
/** How many departments stand below each of the level above. */
const DIVISIONS = 12;
const OFFICES = 16;
const DEPTS = 3000;
/** So many work in the call centre, all in one department. */
const CALL_CENTRE = 5000;

const CITIES =
  '北京 上海 广州 深圳 成都 杭州 武汉 西安 南京 重庆 苏州 天津 长沙 郑州 青岛 宁波 厦门'.split(' ');
const BUSINESS = '网络 政企 家庭 移动 云计算 国际 物资 工程 财务 审计 人力 法务'.split(' ');
const TEAMS =
  '规划 建设 维护 支撑 市场 渠道 交付 质量 培训 采购 安全 数据 产品 运营 仓储 车队'.split(' ');

const pick = (names: string[], at: number): string => names[at % names.length] ?? '';

/** Departments have numbers of their own: whoever chooses from both tells them apart by the id alone. */
const idOf = (at: number): string => deptId(CLOUD, 1_000_000 + at);

/** A company, its divisions, their offices, and the teams; answers the departments of the teams. */
function addDepts(world: World, cid: string): string[] {
  const add = (at: number, parent: string, name: string): string => {
    const id = idOf(at);
    world.depts.set(id, { id, cid, parent, name, order: at + 1 });
    return id;
  };
  add(0, '0', '客户服务中心');
  const divisions = Array.from({ length: DIVISIONS }, (_, at) =>
    add(at + 1, '0', `${pick(BUSINESS, at)}事业部`),
  );
  const offices = divisions.flatMap((division, at) =>
    Array.from({ length: OFFICES }, (_, office) =>
      add(DIVISIONS + 1 + at * OFFICES + office, division, `${pick(CITIES, office)}分公司`),
    ),
  );
  const first = 1 + DIVISIONS + offices.length;
  return Array.from({ length: DEPTS - first }, (_, at) => {
    const team = Math.floor(at / offices.length);
    return add(first + at, pick(offices, at), `${pick(TEAMS, team)}部`);
  });
}

/** An organisation as large as any, made when its account logs in. */
export function addCorporation(world: World, passwordDigest: string): void {
  const cid = corpId(CLOUD);
  const name = '华通集团有限公司';
  const corp = { cid, cloud: CLOUD, name, shortName: '华通集团', enName: 'Huatong Group' };
  world.corps.set(cid, { ...corp, logo: '', disabled: false });
  const teams = addDepts(world, cid);
  for (let at = 0; at < PEOPLE; at += 1) {
    const uid = userId(CLOUD, at + 1);
    const { reading, ...person } = nameOf(at);
    const isFirst = at === 0;
    const account = isFirst ? CORPORATION.account : `${reading}${at}`;
    world.users.set(uid, {
      ...plainAccount(),
      ...(isFirst ? { name: CORPORATION.name, enName: 'Tan Yue' } : person),
      uid,
      cid,
      account,
      areaCode: SAMPLE.areaCode,
      phone: String(Number(CORPORATION.phone) + at),
      email: `${account}@huatong.example`,
      staffId: String(100_000 + at),
      posts: [{ dept: at < CALL_CENTRE ? idOf(0) : pick(teams, at), title: '专员' }],
      passwordDigest,
    });
  }
}
