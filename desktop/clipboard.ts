/*
 * Keeps the clipboard in memory as a map from format to bytes, with the picture held apart from
 * it. Writes by the host go through replace and then call onChange, while content from outside
 * calls replace alone, so it isn't sent back to where it came from. Every write drops whatever was
 * there before, in all formats.
 */
import type { Like } from './like';
import { NativeImage } from './native-image';

const TEXT = 'text/plain';
const HTML = 'text/html';
const PNG = 'image/png';

/** The clipboard as the host sees it; `onChange` carries what it writes over to the browser's. */
class Clipboard
  implements Like<Clipboard, Electron.Clipboard, 'readImage' | 'write' | 'writeImage'>
{
  #content = new Map<string, Buffer>();
  #image = new NativeImage();
  onChange = () => {};

  availableFormats(): string[] {
    // The picture isn't in the map, so its format is added here just while it isn't empty.
    return [...this.#content.keys(), ...(this.#image.isEmpty() ? [] : [PNG])];
  }

  has(format: string): boolean {
    return this.availableFormats().includes(format);
  }

  clear(): void {
    this.replace(new Map());
    this.onChange();
  }

  readBuffer(format: string): Buffer {
    return this.#content.get(format) ?? Buffer.alloc(0);
  }

  read(format: string): string {
    return this.readBuffer(format).toString('utf8');
  }

  readText(): string {
    return this.read(TEXT);
  }

  readImage(): NativeImage {
    return this.#image;
  }

  write(data: { text?: string; html?: string; image?: NativeImage }): void {
    const content = new Map<string, Buffer>();
    // Compares with undefined so that an empty text still counts: after writeText(''),
    // has('text/plain') is true.
    if (data.text !== undefined) content.set(TEXT, Buffer.from(data.text));
    if (data.html !== undefined) content.set(HTML, Buffer.from(data.html));
    this.replace(content, data.image);
    this.onChange();
  }

  writeText(text: string): void {
    this.write({ text });
  }

  writeImage(image: NativeImage): void {
    this.write({ image });
  }

  writeBuffer(format: string, buffer: Buffer): void {
    this.replace(new Map([[format, buffer]]));
    this.onChange();
  }

  /** Takes over what another program or a page has put there. */
  replace(content: Map<string, Buffer>, image = new NativeImage()): void {
    this.#content = content;
    this.#image = image;
  }
}

export const clipboard = new Clipboard();
