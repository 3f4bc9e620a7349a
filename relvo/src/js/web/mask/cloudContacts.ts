import { MaskMin } from './mask-min';

/** The fields of an entry in the user's list of external contacts. */
export class UserList extends MaskMin {
  /** Whose list it is. */
  UID = 0x1;
  /** Who stands in it. */
  EXUID = 0x2;
  EX_CLOUD_ID = 0x4;
  EX_PLEAN = 0x8;
  VERIFY_STATUS = 0x10;
  CREATE_TIME = 0x20;
  UPDATE_TIME = 0x40;
}

export const userList = new UserList();
