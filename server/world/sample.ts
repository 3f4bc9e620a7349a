/*
 * Fills a world with one organisation and three people who share one password. The people take
 * their ids from cloudId as SAMPLE does, so SAMPLE describes the first entry of PEOPLE and has to
 * change together with it.
 */
import { createHash } from 'node:crypto';
import { cloudId } from './ids';
import type { User, World } from './world';

/** The login that `npm start` prints and that tests use. */
export const SAMPLE = {
  uid: cloudId(21, 1001),
  cid: cloudId(21, 1),
  account: 'zhangsan',
  password: 'Pellin123',
  areaCode: '86',
  phone: '13800000001',
  smsCode: '246810',
};

const CORP = '明远科技';

const PEOPLE: [running: number, account: string, name: string, enName: string][] = [
  [1001, 'zhangsan', '张三', 'Zhang San'],
  [1002, 'lisi', '李四', 'Li Si'],
  [1003, 'emma', 'Emma Brown', 'Emma Brown'],
];

export function fillWithSample(world: World): void {
  world.corps.set(SAMPLE.cid, { cid: SAMPLE.cid, name: CORP, disabled: false });
  for (const [running, account, name, enName] of PEOPLE) {
    // The running number gives both uid and phone: 1001 becomes 13800000001, which has to match
    // SAMPLE.phone, and 1002 becomes 13800000002.
    const user: User = {
      uid: cloudId(21, running),
      cid: SAMPLE.cid,
      account,
      areaCode: SAMPLE.areaCode,
      phone: String(13_800_000_000 + running - 1000),
      email: `${account}@pellin.example`,
      name,
      enName,
      avatar: '',
      passwordDigest: createHash('md5').update(SAMPLE.password).digest('hex'),
      choseOwnPassword: true,
      checksNewDevices: false,
      devices: new Set(),
      disabled: false,
    };
    world.users.set(user.uid, user);
  }
}
