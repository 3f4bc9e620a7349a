import { getText } from '../../shared/lang';
import { kinds, messageKinds, pictureTypes } from '../../shared/messages';

export const PICTURES = pictureTypes.join();
export const FILES = kinds.file.type;

interface TypeFilter {
  title: string;
  /** Type codes as a search takes them; null for all types. */
  value: string | null;
}

/** What the messages of a conversation can be narrowed down to. */
export function typeFilters(isGroup: boolean): TypeFilter[] {
  const filters: TypeFilter[] = [{ title: getText('records.types.all', '全部'), value: null }];
  for (const kind of messageKinds) {
    const isPicture = kind === kinds.image;
    // Whatever else has pictures is found among them, and only groups have notices.
    const isLeftOut = (kind.hasPictures && !isPicture) || (kind === kinds.appCard && !isGroup);
    if (!kind.filterTitle || isLeftOut) continue;
    filters.push({ title: kind.filterTitle(), value: isPicture ? PICTURES : kind.type });
  }
  return filters;
}
