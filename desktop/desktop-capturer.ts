import { NativeImage } from './native-image';
import { screen } from './screen';

export interface Source {
  id: string;
  name: string;
  display_id: string;
  thumbnail: NativeImage;
  appIcon: NativeImage | null;
}

type List = (options: Electron.SourcesOptions) => Promise<Source[]>;

/** The engine shows no pictures of screens, and windows only in its own dialog. */
const listDisplays: List = async ({ types }) =>
  types.includes('screen')
    ? screen.getAllDisplays().map(({ id }, index) => ({
        id: `screen:${id}:0`,
        name: `Screen ${index + 1}`,
        display_id: `${id}`,
        thumbnail: new NativeImage(),
        appIcon: null,
      }))
    : [];

let list = listDisplays;

/** Says who lists the screens and windows. */
export function listSourcesBy(lister: List): void {
  list = lister;
}

export const desktopCapturer = {
  getSources: (options: Electron.SourcesOptions): Promise<Source[]> => list(options),
};
