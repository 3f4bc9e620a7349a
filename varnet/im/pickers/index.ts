/** The dialogs in which people and conversations are chosen. */
export { addGroupMember } from './add-group-member';
export { chooseAny } from './choose-any';
export { createGroup } from './create-group';
export { forwardMessage } from './forward';
export type * from './requests';
export { sendCard } from './send-card';
export { setGroupAdmin } from './set-admin';
export { setGroupMain } from './set-main';
