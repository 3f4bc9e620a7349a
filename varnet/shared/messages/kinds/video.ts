/*
 * Reads a video item into checked fields, gives its line, and copies the listed fields when a
 * video is sent.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { number, text } from '../../values/read';
import { firstItem } from '../items';
import { copying, type MessageKind, usual } from './kind';

interface VideoContent {
  mid?: string;
  name?: string;
  /** Pixels. */
  width: number;
  height: number;
  /** Bytes. */
  size: number;
  duration: number;
  ext?: string;
  md5?: string;
}

export const video: MessageKind<VideoContent> = {
  type: ondrel.MESSAGE_TYPE_VIDEO,
  read(msg) {
    const item = firstItem(msg, 'video');
    return {
      mid: text(item.mid),
      name: text(item.name),
      width: number(item.width),
      height: number(item.height),
      size: number(item.size),
      duration: number(item.duration),
      ext: text(item.ext),
      md5: text(item.md5),
    };
  },
  // With `assimilate` the `mid` follows the name, so that videos with different ids get different
  // lines. The `||` turns a missing flag or id into '', which keeps "undefined" out of the line.
  summary: ({ prefix, typeName, content, assimilate }) =>
    prefix + typeName('视频', 'video') + ((assimilate && content.mid) || ''),
  build: copying('video', 'duration ext height width mid md5 name format size'),
  offers: [...usual, 'quote', 'forward2H5App'],
  // A function, so the text is looked up at each call and not once when the module loads.
  filterTitle: () => getText('records.types.video', '视频'),
  isFile: true,
};
