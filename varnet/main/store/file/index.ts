import type { StoreState } from '..';

/** Files that go up and come down. */
export class FileState {}

export class FileAction {
  readonly state: FileState;

  constructor(states: StoreState) {
    this.state = states.file;
  }

  updateDownloadInfo(_fid: string, _progress: Record<string, unknown> | null): void {}

  destroy = (): void => {};
}
