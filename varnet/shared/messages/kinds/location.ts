/*
 * Reads, sums up and builds messages that show a place on a map. The item carries the size of the
 * map's picture when it is sent, but `read` doesn't hand it on.
 */
import ondrel from 'ondrel';
import { getText } from '../../lang';
import { text } from '../../values/read';
import { firstItem } from '../items';
import { copying, type MessageKind, usual } from './kind';

interface LocationContent {
  place?: string;
  address?: string;
  latitude?: string;
  longitude?: string;
  /** A picture of the map. */
  mid?: string;
}

export const location: MessageKind<LocationContent> = {
  type: ondrel.MESSAGE_TYPE_POSITION,
  read(msg) {
    const { place, address, latitude, longitude, mid } = firstItem(msg, 'location');
    return {
      place: text(place),
      address: text(address),
      latitude: text(latitude),
      longitude: text(longitude),
      mid: text(mid),
    };
  },
  // Place "here" with address "x" ends in "here(x)"; without an address the round brackets go too.
  summary({ prefix, typeName, content: { place = '', address } }) {
    return `${prefix}${typeName('位置', 'address')} ${place}${address ? `(${address})` : ''}`;
  },
  // The size of the map's picture has short names in both forms.
  build: copying('location', 'address latitude longitude md5 mid place s w h'),
  offers: [...usual, 'quote'],
  filterTitle: () => getText('records.types.location', '位置'),
};
