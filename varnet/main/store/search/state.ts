import { guardState } from '../../../shared/state';
import type { SearchEntry } from './entries';

/** One kind of results. */
export interface SearchBucket {
  /** There is no further page. */
  readonly noMore: boolean;
  /** The last one that was loaded, from 0. */
  readonly page: number;
  readonly total: number;
  readonly list: readonly SearchEntry[];
  /** The selected entry; -1 for none. */
  readonly inSelectIndex: number;
  /** The rows were found by the search before, and stand in for those to come. */
  readonly isOld?: boolean;
  /** The conversation whose messages these are. */
  readonly data?: SearchEntry;
}

export const emptyBucket: SearchBucket = {
  noMore: false,
  page: 0,
  total: 0,
  list: [],
  inSelectIndex: -1,
};

export const BUCKETS = [
  'searchGroup',
  'searchUser',
  'searchMsg',
  'searchMsgDetail',
  'searchApp',
  'searchAppMsg',
  'searchMini',
  'v1FileMsgs',
] as const;

export type BucketName = (typeof BUCKETS)[number];

export const TABS = {
  all: '1',
  user: '2',
  group: '3',
  msg: '4',
  v1msg: '5',
  app: '6',
  appmsg: '7',
} as const;

export type TabName = keyof typeof TABS;

/** What is typed into the one search of the client, and what was found. */
export class SearchState {
  searchGroup = emptyBucket;
  searchUser = emptyBucket;
  /** Messages by conversation. */
  searchMsg = emptyBucket;
  /** All that were found in one conversation. */
  searchMsgDetail = emptyBucket;
  searchApp = emptyBucket;
  /** Articles by public account. */
  searchAppMsg = emptyBucket;
  searchMini = emptyBucket;
  v1FileMsgs = emptyBucket;
  readonly stateKeys = BUCKETS;
  /** The public account whose articles are listed in full; 0 for none. */
  currAppId: string | 0 = 0;
  /** An answer to the current search has come. */
  done = false;
  /** A part of the current search got no answer. */
  failed = false;
  loading = false;
  /** The user has opened a result, and the search is about to close. */
  hasOpened = false;
  /** As typed. */
  value = '';
  /** What is searched for. */
  keyword = '';
  currentTabKey: string = TABS.all;
  readonly tabKeys = TABS;
  /** How many messages of a conversation are shown until the user asks for all. */
  searchSize = 3;
  /** Newest first. */
  historyKeywords: readonly string[] = [];

  constructor() {
    guardState(this);
  }
}
