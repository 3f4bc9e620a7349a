/** A file that comes, or has come, to this machine. */
export interface DownloadInfo {
  state: string;
  savePath: string;
  totalBytes: number;
  receivedBytes: number;
  /** When the download began, in milliseconds. */
  ts: number;
  /** Whether the file is still there; absent until somebody has looked. */
  exist?: boolean;
}
