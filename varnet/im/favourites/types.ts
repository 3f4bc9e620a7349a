import { getText } from '../../shared/lang';
import { messageKinds } from '../../shared/messages';

/** The kinds of messages by which favourites can be filtered. */
export const typesConf = () => [
  { type: '', name: getText('records.types.all', '全部') },
  ...messageKinds.flatMap(({ type, offers, filterTitle }) =>
    filterTitle && offers.includes('collection') ? { type, name: filterTitle() } : [],
  ),
];
