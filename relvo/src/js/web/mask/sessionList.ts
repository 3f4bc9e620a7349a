import { MaskMin } from './mask-min';

/** The fields of a conversation that an update writes. */
export class ConversationUpdateMask extends MaskMin {
  EXPLICIT_FLAG = 0x1;
  UNREAD_MSG_NUM = 0x2;
  LAST_MSG = 0x4;
  ACTIVE_FLAG = 0x8;
}

export const conversationUpdateMask = new ConversationUpdateMask();
