import ondrel from 'ondrel';
import { text } from '../../read';
import { copying, type MessageKind, usual } from './kind';

export const video: MessageKind = {
  type: ondrel.MESSAGE_TYPE_VIDEO,
  key: 'video',
  summary: ({ prefix, typeName, item, assimilate }) =>
    prefix + typeName('视频', 'video') + ((assimilate && text(item.mid)) || ''),
  build: copying('video', 'duration ext height width mid md5 name format size'),
  offers: [...usual, 'quote', 'forward2H5App'],
  isFile: true,
};
