import { MaskMin } from './mask-min';

/** What a message, or a conversation, reminds its reader of. */
export class ExplicitFlagMask extends MaskMin {
  AT_MSG = 0x1;
  AUDIO_MSG = 0x2;
  FOLLOW_MSG = 0x4;
  KEYWORD_MSG = 0x8;
  EMOJI_MSG = 0x10;
}

/** The settings of a conversation. */
export class SettingMask extends MaskMin {
  TOP = 0x1;
  DO_NOT_DISTURB = 0x2;
}

export const explicitFlag = new ExplicitFlagMask();
export const setting = new SettingMask();
