import { guardState, recordMap } from '../../../shared/state';
import type { Alias, UserRecord } from '../../../shared/types';

export interface WorkInfo {
  /** Work state, as its owner words it. */
  ws: string;
  /** Department. */
  dn: string;
  /** When it was written, in milliseconds. */
  _ts: number;
}

/** All that the client knows of people. */
export class UserInfoState {
  readonly userInfo = recordMap<Partial<UserRecord> & { reqTs?: number }>();
  readonly avatarInfo = recordMap<{ id: string; url: string }>();
  readonly aliasInfo = recordMap<Alias>();
  readonly workInfo = recordMap<WorkInfo>();

  constructor() {
    guardState(this);
  }
}
