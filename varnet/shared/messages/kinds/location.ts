import ondrel from 'ondrel';
import { text } from '../../read';
import { copying, type MessageKind, usual } from './kind';

export const location: MessageKind = {
  type: ondrel.MESSAGE_TYPE_POSITION,
  key: 'location',
  summary({ prefix, typeName, item }) {
    const address = text(item.address);
    const where = (text(item.place) ?? '') + (address ? `(${address})` : '');
    return `${prefix}${typeName('位置', 'address')} ${where}`;
  },
  // Its map's size travels under short names in both forms.
  build: copying('location', 'address latitude longitude md5 mid place s w h'),
  offers: [...usual, 'quote'],
};
