import { guardState, valueMap } from '../../../shared/state';
import type { MessageBody } from '../../../shared/types';
import type { Rec } from '../../../shared/values/read';

/** An old message that was found. */
export interface RecordHit {
  readonly svr_msg_id: string;
  /** Seconds. */
  readonly send_time: string;
  readonly from_uid: string;
  /** The other person, or the group. */
  readonly to_uid?: string;
  readonly to_gid?: string;
  readonly msg_body: MessageBody;
  /** What the server has found in it. */
  readonly highlight: Rec;
}

/** A search for old messages of one conversation. */
export class RecordState {
  list: readonly RecordHit[] = [];
  total = 0;
  /** Nothing is left to load. */
  done = false;
  /** How many messages there are of a day, by "YYYY-MM-DD". */
  readonly dateCount = valueMap<number>();

  constructor() {
    guardState(this);
  }
}
