/*
 * Reads, sums up and builds messages that carry one file, with the file's fields checked on
 * reading and copied as they are on sending.
 */
import ondrel from 'ondrel';
import { straight } from '../../../../words/direction';
import { getText } from '../../lang';
import { number, text } from '../../values/read';
import { firstItem } from '../items';
import { copying, type MessageKind, usual } from './kind';

export interface FileContent {
  mid?: string;
  name?: string;
  /** Bytes. */
  size: number;
  ext?: string;
  md5?: string;
  url?: string;
}

export const file: MessageKind<FileContent> = {
  type: ondrel.MESSAGE_TYPE_FILE,
  read(msg) {
    // The name is whatever the sender wrote, so `straight` removes characters that turn its
    // direction. A name that isn't text stays undefined and skips that step.
    const { mid, name: given, size, ext, md5, url } = firstItem(msg, 'file');
    const name = text(given);
    return {
      mid: text(mid),
      name: name && straight(name),
      size: number(size),
      ext: text(ext),
      md5: text(md5),
      url: text(url),
    };
  },
  // Without a name the line still ends in the space after the type name.
  summary: ({ prefix, typeName, content }) =>
    `${prefix}${typeName('文件', 'file')} ${content.name ?? ''}`,
  build: copying('file', 'mid name size data_no_landing ext'),
  offers: [...usual, 'quote', 'forward2H5App', 'quick'],
  filterTitle: () => getText('records.types.file', '文件'),
  isFile: true,
  receipt: 'received',
};
