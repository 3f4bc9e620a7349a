import { makeAutoObservable } from 'mobx';
import { guardState } from '../../../shared/state';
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
  userInfo = new Map<string, Partial<UserRecord> & { reqTs?: number }>();
  avatarInfo = new Map<string, { id: string; url: string }>();
  aliasInfo = new Map<string, Alias>();
  workInfo = new Map<string, WorkInfo>();

  constructor() {
    makeAutoObservable(this);
    guardState(this);
  }
}
