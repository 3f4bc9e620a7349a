/*
 * Reads the `audio` item of a voice message, gives its line, and copies the listed fields when one
 * is sent; `build` takes more fields than `read` gives back, among them `txt` and `md5`.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { number, text } from '../../values/read';
import { firstItem } from '../items';
import { copying, type MessageKind, usual } from './kind';

interface VoiceContent {
  mid?: string;
  /** Milliseconds. */
  duration: number;
  /** "amr" needs a player of its own. */
  format?: string;
}

export const voice: MessageKind<VoiceContent> = {
  type: ondrel.MESSAGE_TYPE_AUDIO,
  read(msg) {
    const { mid, duration, format } = firstItem(msg, 'audio');
    return { mid: text(mid), duration: number(duration), format: text(format) };
  },
  // With `assimilate` and the id m1 the line reads [语音]m1, otherwise [语音] alone.
  summary: ({ prefix, typeName, content, assimilate }) =>
    prefix + typeName('语音', 'audio') + ((assimilate && content.mid) || ''),
  build: copying('audio', 'duration mid format size txt md5'),
  offers: [...usual, 'quote'],
  filterTitle: () => getText('records.types.voice', '语音'),
};
