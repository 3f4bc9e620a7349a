import { getText } from '../../shared/lang';
import { messageKinds } from '../../shared/messages';

/** What the favourites can be narrowed down to. */
export const typesConf = () => [
  { type: '', name: getText('records.types.all', '全部') },
  ...messageKinds.flatMap(({ type, offers, filterTitle }) =>
    filterTitle && offers.includes('collection') ? { type, name: filterTitle() } : [],
  ),
];
