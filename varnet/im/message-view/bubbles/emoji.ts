import type { EmojiMap } from '../../../shared/messages';

/** The emoji that texts name in brackets. They stay text as long as nobody knows their pictures. */
export const emojis = (): EmojiMap => ({});
