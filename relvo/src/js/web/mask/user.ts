import { MaskMin } from './mask-min';

/** The fields of a user. The bits 0x100 and 0x400000 are never asked for. */
export class UserMask extends MaskMin {
  UID = 0x1;
  ACCOUNT = 0x2;
  NAME = 0x4;
  ENNAME = 0x8;
  GENDER = 0x10;
  SIGN = 0x20;
  EMAIL = 0x40;
  AVATAR = 0x80;
  BIRTH = 0x200;
  TEL = 0x400;
  DESP = 0x800;
  MOBILE = 0x1000;
  CREATE_TIME = 0x2000;
  UPDATE_TIME = 0x4000;
  STATUS = 0x8000;
  NATION = 0x10000;
  PROVINCE = 0x20000;
  CITY = 0x40000;
  COUNTY = 0x80000;
  ADDRESS = 0x100000;
  INIT_FLAG = 0x200000;
  FIELD_SHOW_CONTROL = 0x800000;
  LABEL = 0x1000000;
  CANBE_CHAT = 0x2000000;
}

/** The same fields under the names that look-ups by account use. */
export class UserMaskAcc extends MaskMin {
  USERMASK_UID = 0x1;
  USERMASK_ACCOUNT = 0x2;
  USERMASK_NAME = 0x4;
  USERMASK_ENNAME = 0x8;
  USERMASK_GENDER = 0x10;
  USERMASK_SIGN = 0x20;
  USERMASK_EMAIL = 0x40;
  USERMASK_AVATAR = 0x80;
  USERMASK_BIRTH = 0x200;
  USERMASK_TEL = 0x400;
  USERMASK_DESP = 0x800;
  USERMASK_MOBILE = 0x1000;
  USERMASK_CREATE_TIME = 0x2000;
  USERMASK_UPDATE_TIME = 0x4000;
  USERMASK_STATUS = 0x8000;
  USERMASK_NATION = 0x10000;
  USERMASK_PROVINCE = 0x20000;
  USERMASK_CITY = 0x40000;
  USERMASK_COUNTY = 0x80000;
  USERMASK_ADDRESS = 0x100000;
  USERMASK_INIT_FLAG = 0x200000;
  USERMASK_FIELD_SHOW_CONTROL = 0x800000;
  USERMASK_LABEL = 0x1000000;
  USERMASK_CANBE_CHAT = 0x2000000;
}

/** What an organisation lets others see of a profile; nothing set means everything. */
export class UserShowMask extends MaskMin {
  MOBILE = 0x1;
  TEL = 0x2;
  POST = 0x4;
  EMAIL = 0x8;
  ADDRESS = 0x10;
  JOBNUMBER = 0x1000000;
}

/** The fields of a user's place in an organisation. */
export class UserCorpMask extends MaskMin {
  UID = 0x1;
  CID = 0x2;
  ROLE_ID = 0x4;
  STAFF_ID = 0x8;
}

export const user = new UserMask();
export const userMaskAcc = new UserMaskAcc();
export const userShow = new UserShowMask();
export const userCorp = new UserCorpMask();

export default { user: new UserMask(), userCorp: new UserCorpMask() };
