import type { ReactNode } from 'react';
import { page } from '../../config/page';
import type { PickerItem } from './types';

/** More letters than any row has room for hold up the whole list. */
const LONGEST = 300;

/** The name that the user gave somebody, else his own. */
export const shownName = ({ key, name }: Pick<PickerItem, 'key' | 'name'>): string =>
  (page.__getAliasById?.(key) || name || '-').slice(0, LONGEST);

const PEOPLE: readonly unknown[] = ['user', 'cloudUser'];

/** What stands after a name: for people a tag, for departments a number. */
export function Note({ small, itemType }: Pick<PickerItem, 'small' | 'itemType'>): ReactNode {
  if (!small || typeof small !== 'string') return small ?? null;
  if (!PEOPLE.includes(itemType)) return <small>{small}</small>;
  return (
    <span className="im-tag im-tag1" data-tips={small}>
      {small}
    </span>
  );
}
