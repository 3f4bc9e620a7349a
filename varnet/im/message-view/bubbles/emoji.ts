import type { EmojiMap } from '../../../shared/messages';
import { store } from '../../store';

/** The emoji that texts name in brackets. */
export const emojis = (): EmojiMap => store.state.emo.emoInfo;
