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

/** The same fields under the names that look-ups by account use: `USERMASK_UID` and so on. */
export class UserMaskAcc extends MaskMin {
  constructor() {
    super();
    for (const [name, bit] of Object.entries(new UserMask())) {
      Reflect.set(this, `USERMASK_${name}`, bit);
    }
  }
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
