import { addGroupMember } from './add-group-member';
import { chooseAny } from './choose-any';
import { createGroup } from './create-group';
import { forwardMessage } from './forward';
import { sendCard } from './send-card';
import { setGroupAdmin } from './set-admin';
import { setGroupMain } from './set-main';

/** Every dialog of the pickers' door. */
export const dialogs = {
  addGroupMember,
  chooseAny,
  createGroup,
  forwardMessage,
  sendCard,
  setGroupAdmin,
  setGroupMain,
};
