import type { HitGroup, ShowHits } from 'component-kit';
import type { Source } from 'component-kit/tool-tree-varnet';
import type { SyntheticEvent } from 'react';
import { useState } from 'react';
import { useLatest } from '../../shared/answers/latest';

/** How many people the server answers at once. */
const PAGE = 20;

const pageOf = ({ target }: Pick<SyntheticEvent, 'target'>): number =>
  Number(target instanceof Element && target.getAttribute('from')) || 0;

/**
 * Looks for people and, with their first page, for groups. People show as soon as they are found; what
 * was typed since makes an answer void.
 */
export function useTargetSearch(hasGroups: boolean) {
  const latest = useLatest();
  const [search] = useState(
    () => async (val: string, show: ShowHits, source: Source, event: SyntheticEvent) => {
      const counts = latest.start();
      const start = pageOf(event);
      const answer = (hits: HitGroup[]) => show({ val, hits, from: String(start + PAGE) });
      if (!val) return answer([]);
      const people = (await source.getSearch(val, undefined, event)) ?? [];
      if (!counts()) return;
      if (!hasGroups || start > 0) return answer(people);
      if (people.length > 0) answer(people);
      const groups = await source.getSearchGroup(val);
      if (counts()) answer(groups ? [...people, groups] : people);
    },
  );
  return search;
}
