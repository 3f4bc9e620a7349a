import type { PickerItem, ShowHits } from 'component-kit';
import type { Source } from 'component-kit/tool-tree-varnet';
import { debounce } from 'lodash-es';
import { useEffect, useState } from 'react';
import type { MembersRequest } from './requests';

const PAUSE_MS = 400;

/** The members of a group as a list of their own. */
export const listOf = ({ members }: MembersRequest): PickerItem[] =>
  members.map(({ small, ...member }) => ({
    ...member,
    itemType: 'user',
    small: small && (
      <span className={small.className} data-tips={small.text}>
        {small.text}
      </span>
    ),
  }));

/**
 * Searches the group's members once typing pauses. Leaves out the owner, for whom nothing can
 * change.
 */
export function useMemberSearch({ id, mainUid }: MembersRequest) {
  const [search] = useState(() =>
    debounce((keyword: string, show: ShowHits, source: Source) => {
      void source.searchGroupUser({ key: id, keyword, filter: [mainUid] }).then(show);
    }, PAUSE_MS),
  );
  useEffect(() => () => search.cancel(), [search]);
  return search;
}
