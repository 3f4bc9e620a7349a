import ondrel from 'ondrel';
import type { GroupInfo, GroupMemberRecord } from '../store/groups/state';

const { GROUP_MEMBER_TYPE_HOST: OWNER, GROUP_MEMBER_TYPE_MANAGER: MANAGER } = ondrel;

export const isOwner = (role?: string): boolean => role === OWNER;
export const isManager = (role?: string): boolean => role === MANAGER;
/** The owner and the managers look after a group. */
export const leads = (role?: string): boolean => isOwner(role) || isManager(role);

const INVITED_ONLY = ondrel.GROUP_VALIDATE_SETTING_MANAGER;

/** Whether the user may invite people: some groups leave that to their owner and managers. */
export const mayInvite = ({ isValidate, permissions }: GroupInfo): boolean =>
  isValidate !== INVITED_ONLY || leads(permissions);

export function mayRemove({ permissions }: GroupInfo, { memtype }: GroupMemberRecord): boolean {
  if (isOwner(permissions)) return !isOwner(memtype);
  return isManager(permissions) && !leads(memtype);
}
