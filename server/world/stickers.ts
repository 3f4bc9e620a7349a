import type { StoredFile } from './files';
import { perWorld } from './per-user';

export interface Sticker {
  file: StoredFile;
  name: string;
  width: number;
  height: number;
}

interface StickerSet {
  name: string;
  stickers: Sticker[];
}

/** Sets that everybody has, in the order of their tabs. */
export const stickerSetsOf = perWorld((): StickerSet[] => []);
