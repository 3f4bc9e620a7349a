import { readFileSync } from 'node:fs';
import type { Like } from './like';
import { decodePicture, encodePng, type Picture, resizePicture } from './picture';

const EMPTY: Picture = { width: 0, height: 0, data: Buffer.alloc(0) };

/** A picture of the host's side: from a file, from bytes, or nothing. */
export class NativeImage implements Like<NativeImage, Electron.NativeImage, 'resize'> {
  readonly #picture: Picture;

  constructor(picture: Picture = EMPTY) {
    this.#picture = picture;
  }

  isEmpty(): boolean {
    return this.#picture.width === 0;
  }

  getSize(): Electron.Size {
    return { width: this.#picture.width, height: this.#picture.height };
  }

  resize(options: Electron.ResizeOptions): NativeImage {
    const { width, height } = this.#picture;
    if (this.isEmpty()) return new NativeImage();
    const scale = options.width ? options.width / width : (options.height ?? height) / height;
    const size = {
      width: Math.max(1, options.width ?? Math.round(width * scale)),
      height: Math.max(1, options.height ?? Math.round(height * scale)),
    };
    return new NativeImage(resizePicture(this.#picture, size.width, size.height));
  }

  toPNG(): Buffer {
    return this.isEmpty() ? Buffer.alloc(0) : encodePng(this.#picture);
  }

  toDataURL(): string {
    return `data:image/png;base64,${this.toPNG().toString('base64')}`;
  }
}

const fromBytes = (bytes: Buffer) => new NativeImage(decodePicture(bytes));

export const nativeImage = {
  createEmpty: () => new NativeImage(),
  createFromBuffer: fromBytes,
  createFromPath(path: string): NativeImage {
    try {
      return fromBytes(readFileSync(path));
    } catch {
      return new NativeImage();
    }
  },
};

/** What setters of images take: the picture itself, or the path of its file, which must exist. */
export function toImage(image: NativeImage | string): NativeImage {
  if (typeof image !== 'string') return image;
  const loaded = nativeImage.createFromPath(image);
  if (loaded.isEmpty()) throw new Error(`Failed to load image from path '${image}'`);
  return loaded;
}
