import { MaskMin } from './mask-min';

export class DeptInfo extends MaskMin {
  CID = 0x1;
  DEPT_ID = 0x2;
  DEPT_NAME = 0x4;
  DEPT_DESC = 0x8;
  DEPT_UC = 0x10;
  DEPT_MEM_UC = 0x20;
  DEPT_SUBDIVISION_NUM = 0x40;
  DEPT_MEM_NUM = 0x80;
  DEPT_TEL = 0x100;
  CREATE_TIME = 0x200;
  UPDATE_TIME = 0x400;
  FDEPT_DISABLED_NUM = 0x800;
}

export class CorpPos extends MaskMin {
  POS_ID = 0x1;
  CID = 0x2;
  POS_NAME = 0x4;
  POS_DESC = 0x8;
  CREATE_TIME = 0x10;
  UPDATE_TIME = 0x20;
}

export class CorpRoleInfo extends MaskMin {
  CID = 0x1;
  ID = 0x2;
  NAME = 0x4;
  REGULAR_AUTHORITY = 0x8;
  MANAGE_AUTHORITY = 0x10;
  IM_AUTHORITY = 0x20;
  VAS_AUTHORITY = 0x40;
  CLOUD_AUTHORITY = 0x80;
  /** 0 all departments, 1 the holder's own and those below, 2 the listed ones. */
  RANGE_TYPE = 0x100;
  RANGE_DEPTS = 0x200;
  CREATE_TIME = 0x400;
  UPDATE_TIME = 0x800;
}

export class CorpInfo extends MaskMin {
  CID = 0x1;
  SHORT_NAME = 0x2;
  CN_NAME = 0x4;
  USER_CARD = 0x8;
  LOGO = 0x10;
  EN_NAME = 0x20;
  NATION = 0x40;
  PROVINCE = 0x80;
  CITY = 0x100;
  COUNTY = 0x200;
  ADDR = 0x400;
  CORP_TYPE = 0x800;
  DESP = 0x1000;
  ZIPCODE = 0x2000;
  TEL = 0x4000;
  FAX = 0x8000;
  CONTACTOR = 0x10000;
  EMAIL = 0x20000;
  WEBSITE = 0x40000;
  REG_CAPITAL = 0x80000;
  USER_NUM = 0x100000;
  REG_DATE = 0x200000;
  SLOGAN = 0x400000;
  CORP_UC = 0x800000;
  CREATE_TIME = 0x1000000;
  UPDATE_TIME = 0x2000000;
  UNION_FLAG = 0x4000000;
}

export const deptInfo = new DeptInfo();
export const corpPos = new CorpPos();
export const corpRoleInfo = new CorpRoleInfo();
export const corpInfo = new CorpInfo();
