/*
 * Searches the messaging server for people, groups and group members, and turns each answer into
 * titled groups of picker items. A search for people runs in steps: the offset comes from the
 * event, the query becomes one request, and groups with no items are dropped. The result goes to
 * `show` and is also returned. The search within departments only adds `did` to the query and
 * takes the same path; the two others send requests of their own.
 */
import type { HitGroup, ShowHits } from 'component-kit';
import type { SyntheticEvent } from 'react';
import { word } from '../web-pc-lang';
import type { Io } from './io';
import { getUserData, groupItem } from './items';
import { type Rec, record, records, text } from './read';

/**
 * People asked for at a time, and the step from one offset to the next.
 */
const PAGE = 20;

/** A text, or a record with the text as its `key` and more for the server, such as departments. */
export type Query = string | Rec | undefined;

const hitsOf = (answer: Rec): Rec[] => records(record(answer.datas).hits);

/** Which page is asked for: the search field says it. */
function pageOf(event?: Pick<SyntheticEvent, 'target'>): string {
  // `from` is an offset, not a page number; without an event, an element or the attribute it is
  // '0'.
  const target = event?.target;
  return (target instanceof Element && target.getAttribute('from')) || '0';
}

export function searches(io: Io, isNeedExactSearch = false) {
  const searchPeople = async (
    query: Query,
    show?: ShowHits,
    event?: Pick<SyntheticEvent, 'target'>,
  ): Promise<HitGroup[] | undefined> => {
    // Read before the first request, as the field's attribute may change while the answers are
    // awaited.
    const from = pageOf(event);
    const fields = typeof query === 'string' ? { key: query } : query;
    const keyword = text(fields?.key);
    if (!keyword) return undefined;
    // The order matters: a record may replace `size` and `from`, but `keyword` comes last and is
    // always the text that was checked above.
    const request = { size: String(PAGE), from, ...(typeof query === 'object' && query), keyword };
    const hits: HitGroup[] = [];
    const add = (title: string, found: Rec[]) => {
      const children = found.map((user) => getUserData(user, 'user'));
      if (children.length > 0) hits.push({ title, children });
    };
    add(word('people'), hitsOf(await io.search.GoSearchContacts(request)));
    if (isNeedExactSearch) {
      add(word('otherCorps'), hitsOf(await io.search.GoSearchExactUsers(request)));
    }
    // The offset for the next page: after '20' it is '40', however many were found.
    show?.({ val: query, hits, from: String(Number.parseInt(from, 10) + PAGE) });
    return hits;
  };

  return {
    searchPeople,

    /** A search among those who work in the departments. */
    within:
      (did: string[], event?: Pick<SyntheticEvent, 'target'>) => (query: Query, show?: ShowHits) =>
        searchPeople({ ...(typeof query === 'string' ? { key: query } : query), did }, show, event),

    async getSearchGroup(keyword: string): Promise<HitGroup | undefined> {
      // One large request takes the place of paging here.
      const answer = await io.search.GoSearchGroup({ keyword, from: '0', size: 999 });
      const children = hitsOf(answer).map(groupItem);
      return children.length > 0 ? { title: word('groups'), children } : undefined;
    },

    /** Members of a group, without those who are filtered out. */
    async searchGroupUser(query: { key: string; keyword: string; filter?: readonly string[] }) {
      const { key: gid, keyword, filter = [] } = query;
      // Without a keyword nothing is asked, and the result has no hits.
      const answer = keyword ? await io.search.GoSearchGroupUser({ gid, keyword }) : {};
      const found = hitsOf(answer).map((user) => getUserData(user, 'groupUser'));
      const children = found.filter(({ key }) => !filter.includes(key));
      const hits = children.length > 0 ? [{ title: word('searchGroupUser'), children }] : [];
      return { val: keyword, hits, from: String(PAGE) };
    },
  };
}
