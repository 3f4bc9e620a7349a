import ondrel from 'ondrel';
import { text } from '../../read';
import { copying, type MessageKind, usual } from './kind';

export const voice: MessageKind = {
  type: ondrel.MESSAGE_TYPE_AUDIO,
  key: 'audio',
  summary: ({ prefix, typeName, item, assimilate }) =>
    prefix + typeName('语音', 'audio') + ((assimilate && text(item.mid)) || ''),
  build: copying('audio', 'duration mid format size txt md5'),
  offers: [...usual, 'quote'],
};
