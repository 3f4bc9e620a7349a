import { guardState, recordMap, valueMap } from '../../../shared/state';
import type { DownloadInfo } from '../../../shared/types';

/** What all modules know of files. */
export class FileState {
  /** Addresses by file id; smaller forms of a file have keys of their own. */
  readonly fileInfo = valueMap<string>();
  /** Files that are on this machine, by file id. */
  readonly downloadInfo = recordMap<DownloadInfo>();
  /** Files on their way. */
  readonly downingInfo = recordMap<DownloadInfo>();
  /** The newest client that the updater knows. */
  versionInfo: Readonly<Record<string, unknown>> = {};

  constructor() {
    guardState(this);
  }
}
