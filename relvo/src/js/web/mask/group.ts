import { MaskMin } from './mask-min';

export class GroupInfoMask extends MaskMin {
  ID = 0x1;
  SESSION_ID = 0x2;
  TYPE = 0x4;
  NAME = 0x8;
  ANNOUNCE = 0x10;
  ICON = 0x20;
  ICON_TYPE = 0x40;
  HOST_CID = 0x80;
  HOST_UID = 0x100;
  CID = 0x200;
  DEPT_ID = 0x400;
  MEM_NUMLIMIT = 0x800;
  HISTORYMSG_SETTING = 0x1000;
  VALIDATE_SETTING = 0x2000;
  INFO_UC = 0x4000;
  MEM_UC = 0x8000;
  CREATE_TIME = 0x10000;
  UPDATE_TIME = 0x20000;
  IS_PUBLIC = 0x800000;
}

export class GroupMemberMask extends MaskMin {
  ID = 0x1;
  UID = 0x2;
  MEMNAME = 0x4;
  SESSION_TOP = 0x8;
  MSG_SETTING = 0x10;
  MEMTYPE = 0x20;
  CREATE_TIME = 0x40;
  UPDATE_TIME = 0x80;
}

/** Somebody who waits to be let in. */
export class GroupValidateMask extends MaskMin {
  ID = 0x1;
  VALIDATE_UID = 0x2;
  VALIDATE_NAME = 0x4;
  JOIN_TYPE = 0x8;
  INVITER_UID = 0x10;
  INVITER_NAME = 0x20;
  CREATE_TIME = 0x40;
}

export class UserGroupMask extends MaskMin {
  UID = 0x1;
  GROUP_ID = 0x2;
  CREATE_TIME = 0x4;
}

export class CorpGroupMask extends MaskMin {
  CID = 0x1;
  GROUP_ID = 0x2;
  CREATE_TIME = 0x4;
}

export class DeptGroupMask extends MaskMin {
  CID = 0x1;
  DEPT_ID = 0x2;
  GROUP_ID = 0x4;
  CREATE_TIME = 0x8;
}

export const groupInfo = new GroupInfoMask();
export const groupMember = new GroupMemberMask();
export const groupValidate = new GroupValidateMask();
export const userGroup = new UserGroupMask();
export const corpGroup = new CorpGroupMask();
export const deptGroup = new DeptGroupMask();
