import { guardState, recordMap } from '../../shared/state';

/** An app as the server lists it. */
export interface WorkbenchApp {
  app_id: string;
  name: string;
  logo_url: string;
  /** May hold names of hosts that only the login knows. */
  home_url: string;
  type: string;
  extend_type: string;
}

export interface Category {
  name: string;
  /** Ids, in the order in which they are shown. */
  apps: readonly string[];
}

export class AppsStore {
  isLoading = false;
  errMsg = '';
  readonly appsMap = recordMap<WorkbenchApp>();
  sortsArr: readonly Category[] = [];
  /** The pinned apps, in the order in which they were pinned. */
  stickAppIds: readonly string[] = [];

  constructor() {
    guardState(this);
  }
}
