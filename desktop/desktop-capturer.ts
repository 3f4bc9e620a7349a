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

/**
 * Lists a single screen. Only the engine's own dialog can show which screens and windows there are.
 */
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
