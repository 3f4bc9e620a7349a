import { type RecordMap, recordMap } from '../../../shared/state';
import type { AppRecord } from '../../../shared/types';

export class AppState {
  readonly appInfo: RecordMap<AppRecord & { reqTs?: number }> = recordMap();
}
