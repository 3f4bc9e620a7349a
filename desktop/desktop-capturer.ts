import { NativeImage } from './native-image';
import { screen } from './screen';

interface Source {
  id: string;
  name: string;
  display_id: string;
  thumbnail: NativeImage;
  appIcon: NativeImage | null;
}

type List = (options: Electron.SourcesOptions) => Promise<Source[]>;

/** The engine shows screens and windows only in its own dialog. One screen stands for them all. */
const listDisplays: List = async ({ types }) => {
  const { id } = screen.getPrimaryDisplay();
  const first = {
    id: `screen:${id}:0`,
    name: 'Screen 1',
    display_id: `${id}`,
    thumbnail: new NativeImage(),
    appIcon: null,
  };
  return types.includes('screen') ? [first] : [];
};

let list = listDisplays;

/** Says who lists the screens and windows. */
export function listSourcesBy(lister: List): void {
  list = lister;
}

export const desktopCapturer = {
  getSources: (options: Electron.SourcesOptions): Promise<Source[]> => list(options),
};
