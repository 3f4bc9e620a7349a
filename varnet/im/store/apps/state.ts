import { type RecordMap, recordMap } from '../../../shared/state';
import type { AppRecord } from '../../../shared/types';

export type AppInfo = AppRecord & {
  /** When the server told of the app, in seconds. */
  reqTs?: number;
};

export class AppState {
  readonly appInfo: RecordMap<AppInfo> = recordMap();
}
