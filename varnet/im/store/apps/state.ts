import { type RecordMap, recordMap } from '../../../shared/state';
import type { AppRecord } from '../../../shared/types';

export type AppInfo = AppRecord & {
  /** When the server told it, in seconds. */
  reqTs?: number;
};

export class AppState {
  readonly appInfo: RecordMap<AppInfo> = recordMap();
}
