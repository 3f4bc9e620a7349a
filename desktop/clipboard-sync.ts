import { clipboard } from './clipboard';
import { browser } from './engine/browser';
import { unlessGone } from './engine/connection';
import { type ClipboardKind, readBrowserClipboard, writeBrowserClipboard } from './helper-page';
import { nativeImage } from './native-image';

/** The browser can't read its clipboard while it writes there, so each step waits for the last. */
let last: Promise<void> = Promise.resolve();
let hostWrites = 0;
/** A reading that hasn't begun yet: it takes over whatever is copied until then. */
let nextReading: Promise<void> | undefined;

function queue(step: () => Promise<void>): Promise<void> {
  last = last.then(step).catch(unlessGone);
  return last;
}

function queueWrite(step: () => Promise<void>): Promise<void> {
  hostWrites += 1;
  nextReading = undefined;
  return queue(step);
}

/** Resolves when the browser has what the host has put on the clipboard. */
export const clipboardWritten = (): Promise<void> => last;

clipboard.onChange = () => {
  if (browser.isRunning) queueWrite(write);
};

async function write(): Promise<void> {
  const kinds = new Map<ClipboardKind, Buffer>();
  const image = clipboard.readImage();
  if (!image.isEmpty()) kinds.set('image/png', image.toPNG());
  for (const kind of ['text/plain', 'text/html'] as const) {
    if (clipboard.has(kind)) kinds.set(kind, clipboard.readBuffer(kind));
  }
  await writeBrowserClipboard(kinds);
}

/** Puts a picture there as the browser shows it. */
export async function copyPicture(picture: Buffer): Promise<void> {
  await queueWrite(() => writeBrowserClipboard(new Map([['image/png', picture]])));
  await takeCopied();
}

/** Takes over what a page has copied, unless the host puts something newer there meanwhile. */
export function takeCopied(): Promise<void> {
  const known = hostWrites;
  nextReading ??= queue(async () => {
    nextReading = undefined;
    const content = await readBrowserClipboard();
    if (hostWrites !== known) return;
    const image = content.get('image/png') ?? Buffer.alloc(0);
    content.delete('image/png');
    clipboard.replace(content, nativeImage.createFromBuffer(image));
  });
  return nextReading;
}
