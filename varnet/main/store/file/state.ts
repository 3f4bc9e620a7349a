import { makeAutoObservable } from 'mobx';
import { guardState } from '../../../shared/state';
import type { DownloadInfo } from '../../../shared/types';

/** What all modules know of files. */
export class FileState {
  /** Addresses by file id; smaller forms of a file have keys of their own. */
  fileInfo = new Map<string, string>();
  /** Files that are on this machine, by file id. */
  downloadInfo = new Map<string, DownloadInfo>();
  /** Files on their way. */
  downingInfo = new Map<string, DownloadInfo>();
  /** The newest client that the updater knows. */
  versionInfo: Record<string, unknown> = {};

  constructor() {
    makeAutoObservable(this);
    guardState(this);
  }
}
