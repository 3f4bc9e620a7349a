import ondrel from 'ondrel';
import { record, text } from '../../read';
import type { ClientItem } from '../../types';
import { copied, type MessageKind, usual } from './kind';

const FIELDS =
  'appId ext fId icon logo_media_id imgUrl img_fid name path title url version_type style desc time showImg';

function build(value: unknown): ClientItem {
  const fields = record(value);
  fields.name ||= fields.n;
  return copied('miniapp', fields, FIELDS);
}

export const miniApp: MessageKind = {
  type: ondrel.MESSAGE_TYPE_MINIAPP,
  key: 'miniapp',
  summary: ({ prefix, typeName, item }) =>
    `${prefix}${typeName('小程序', 'miniapp')} ${text(item.title) || text(item.name) || ''}`,
  build,
  offers: [...usual, 'quote', 'forward2H5App'],
  // The style marks a card that a person has shared.
  forwarded: ([item]) => ({
    messageType: ondrel.MESSAGE_TYPE_MINIAPP,
    value: { ...item, style: '0' },
  }),
};
