import { cloudId } from '../ids';

/** Private clouds: the organisation's own, and that of a partner firm. */
export const HOME = 21;
export const PARTNER = 34;
export const GIANT = 55;

export const corpId = (cloud: number) => cloudId(cloud, 1);
export const deptId = (cloud: number, running: number) => cloudId(cloud, 100 + running);
export const userId = (cloud: number, running: number) => cloudId(cloud, 1000 + running);
export const groupId = (cloud: number, running: number) => cloudId(cloud, 5000 + running);

/** The login that `npm start` prints and that tests use. */
export const SAMPLE = {
  uid: userId(HOME, 1),
  cid: corpId(HOME),
  account: 'zhangsan',
  /** Everybody’s in the sample organisation. */
  password: 'Pellin123',
  areaCode: '86',
  phone: '13800000001',
  smsCode: '246810',
};

/** Accounts that log in another way. */
export const SPECIAL_ACCOUNTS = {
  /** Works for both organisations and chooses one. */
  twoCorps: 'zhouning',
  /** Has yet to choose a password. */
  firstLogin: 'xuanran',
  /** Confirms each new device with an SMS code. */
  newDevice: 'zhaomin',
};

/** Works in a large firm, with hundreds of conversations; same password. */
export const BUSY = { account: 'gaoyuan', name: '高远', phone: '13900000000' };

/** Has 50,000 colleagues in 3,000 departments; same password. */
export const CORPORATION = { account: 'tanyue', name: '谭悦', phone: '15000000000' };

/** What a newcomer has to type. */
export const HOW_TO_LOG_IN = `Account   ${SAMPLE.account}
Password  ${SAMPLE.password}
Phone     +${SAMPLE.areaCode} ${SAMPLE.phone}
SMS code  ${SAMPLE.smsCode}

The account ${BUSY.account}, with the same password, has hundreds of conversations,
and ${CORPORATION.account} 50,000 colleagues.`;
