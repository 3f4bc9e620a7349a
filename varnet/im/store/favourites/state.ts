import { guardState, valueMap } from '../../../shared/state';
import type { MessageBody } from '../../../shared/types';

/** A message as it was when it was saved. */
export interface FavouriteMessage {
  readonly sender_uid: string;
  readonly msg_type: string;
  /** Seconds. */
  readonly msg_time: string;
  readonly msg_content: MessageBody;
  /** One line that tells who says what. */
  readonly msgTxt: string;
}

/** Messages of one conversation that were saved together. */
export interface FavouriteRecord {
  readonly collect_id: string;
  /** The conversation. */
  readonly object_id: string;
  readonly object_type: string;
  /** Seconds: when it was saved. */
  readonly tm_update: string;
  readonly msgs: readonly FavouriteMessage[];
  readonly avatar?: string;
  readonly avatarUrl?: string;
  /** The conversation's name, or the user's alias for it. */
  readonly sesName: string;
  readonly name: string;
}

interface LostFavourite {
  readonly errMsg: string;
}

export type CollectionStatus =
  | 'loading'
  | 'loadingNextPage'
  /** There may be more. */
  | 'loaded'
  | 'finish'
  | 'empty'
  | 'error';

/** What the user has saved, as far as the window shows it. */
export class CollectionState {
  show = false;
  /** The newest first. */
  list: readonly FavouriteRecord[] = [];
  /** The selected one, or an empty text. */
  currId = '';
  /** Those that were opened, by their ids. */
  readonly collections = valueMap<FavouriteRecord | LostFavourite>();
  status: CollectionStatus = 'loading';
  keyword = '';
  /** Type codes, joined by commas; empty for all types. */
  types = '';

  constructor() {
    guardState(this);
  }
}
