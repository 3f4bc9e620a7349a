import type { NativeImage } from './native-image';

export interface Source {
  id: string;
  name: string;
  display_id: string;
  thumbnail: NativeImage;
  appIcon: NativeImage | null;
}

type List = (options: Electron.SourcesOptions) => Promise<Source[]>;

let list: List = async () => [];

/** Says who lists the screens and windows. */
export function listSourcesBy(lister: List): void {
  list = lister;
}

export const desktopCapturer = {
  getSources: (options: Electron.SourcesOptions): Promise<Source[]> => list(options),
};
