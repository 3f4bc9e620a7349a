import type { Rec } from '../../../../shared/values/read';
import type { AppBridge } from '../../types';

/** How far a download is. */
export interface Progress {
  state?: string;
  totalBytes?: number;
  receivedBytes?: number;
}

/** A file that an app has chosen, sent or fetched. */
export interface FileEntry {
  fileId: string;
  fid?: string;
  fileName?: string;
  fileSize?: number;
  /** Where it lies; empty for nowhere. */
  filePath: string;
  /** What the user has chosen. */
  file?: File;
  url?: string;
  /** Paused: what still arrives of the transfer isn't told. */
  suspend?: boolean;
  progress?: number;
  abort?(): void;
  /** The calls that have started the transfer, with which it goes on after a pause. */
  uploadOpts?: Rec;
  downloadOpts?: Rec;
  emitDownloadEvent?(progress: Progress): void;
}

export const DOWNLOAD = 1;
export const UPLOAD = 2;

export const STATUS = {
  done: 0,
  failed: 1,
  cancelled: 2,
  running: 3,
  started: 4,
  paused: 5,
} as const;

export const FILE_EVENT = 'zelvox.file.onEvents';

/** Tells the app of a transfer: by the general event, and by the one that the call has named. */
export function report(app: AppBridge, record: Rec, registered: unknown): void {
  app.event(FILE_EVENT, record);
  if (typeof registered === 'string' && registered) app.event(registered, record);
}
