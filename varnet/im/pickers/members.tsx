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

/** Looks for members, once nobody has typed for a moment. The owner isn't found: nothing changes for him. */
export function useMemberSearch({ id, mainUid }: MembersRequest) {
  const [search] = useState(() =>
    debounce((keyword: string, show: ShowHits, source: Source) => {
      void source.searchGroupUser({ key: id, keyword, filter: [mainUid] }).then(show);
    }, PAUSE_MS),
  );
  useEffect(() => () => search.cancel(), [search]);
  return search;
}
