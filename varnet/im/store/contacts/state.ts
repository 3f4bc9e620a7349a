import { guardState } from '../../../shared/state';
import type { Rec } from '../../../shared/values/read';

/** An organisation with those of its people who were found. */
export interface CorpHits {
  cid: string;
  name: string;
  /** How many there are, also of those that aren't loaded. */
  total: number;
  hits: readonly Rec[];
}

/** A search for people of the other organisations of the cluster. */
export class ContactState {
  keyword = '';
  /** The organisation that is shown page by page; empty while all of them are. */
  cid = '';
  corpsList: readonly CorpHits[] = [];
  /** A search is waiting or running. */
  loading = false;
  noMore = false;
  /** The server gave no answer to the last question. */
  isFailed = false;

  constructor() {
    guardState(this);
  }
}
