import type { ExpandHandler, HitGroup, PickerItem, RootRequest, ShowHits } from 'component-kit';
import type { SyntheticEvent } from 'react';
import { departments } from './departments';
import { groups } from './groups';
import type { Io } from './io';
import { people } from './people';
import { rootOf } from './roots';
import { type Query, searches } from './search';

interface MainOptions {
  io: Io;
  /** Also finds people of other organisations, by their exact account, number or address. */
  isNeedExactSearch?: boolean;
}

type Event = Pick<SyntheticEvent, 'target'>;

type Answer = Promise<HitGroup[] | undefined>;

const isList = <Item>(value: Item | readonly Item[]): value is readonly Item[] =>
  Array.isArray(value);

const DEPTS: readonly unknown[] = ['dept', 'user', 'dept-user', 'user-dept'];

/**
 * The messaging server as a picker's data source, with or without `new`. Each operation works when it
 * is handed around alone.
 */
export function Main({ io, isNeedExactSearch }: MainOptions) {
  const search = searches(io, isNeedExactSearch);
  const parts = { ...people(io), ...departments(io), ...groups(io), ...search };

  const childrenOf = async ({ key, type, selectDept, children }: PickerItem) => {
    if (type === 'group') return parts.getGroupUser(key);
    return DEPTS.includes(type) ? parts.getWhole({ key, type, selectDept, children }) : undefined;
  };
  const onExpand: ExpandHandler = async (item, show) => {
    const children = await childrenOf(item);
    if (!children) return false;
    show(children);
    return children;
  };

  function initData(request: RootRequest): Promise<PickerItem>;
  function initData(requests?: readonly RootRequest[]): Promise<PickerItem[]>;
  function initData(requests: RootRequest | readonly RootRequest[] = [{}]) {
    return isList(requests)
      ? Promise.all(requests.map((request) => rootOf(parts, request)))
      : rootOf(parts, requests);
  }

  function getSearch(query: Query, show?: ShowHits, event?: Event): Answer;
  /** Answers a search among those who work in the departments. */
  function getSearch(depts: string[], event?: Event): (query: Query, show?: ShowHits) => Answer;
  function getSearch(query: Query | string[], show?: ShowHits | Event, event?: Event) {
    const own = typeof show === 'function' ? { show, event } : { event: event ?? show };
    if (Array.isArray(query)) return search.within(query, own.event);
    return search.searchPeople(query, own.show, own.event);
  }

  return { ...parts, onExpand, initData, getSearch };
}

export type Source = ReturnType<typeof Main>;
