import { clipboard } from './clipboard';
import { browser } from './engine/browser';
import { unlessGone } from './engine/connection';
import { type ClipboardKinds, readBrowserClipboard, writeBrowserClipboard } from './helper-page';
import { nativeImage } from './native-image';

/** The browser can't read its clipboard while it writes there, so each step waits for the last. */
let last: Promise<void> = Promise.resolve();
let hostWrites = 0;

function queue(step: () => Promise<void>): Promise<void> {
  last = last.then(step).catch(unlessGone);
  return last;
}

/** Resolves when the browser has what the host has put on the clipboard. */
export const clipboardWritten = (): Promise<void> => last;

clipboard.onChange = () => {
  hostWrites += 1;
  if (browser.isRunning) queue(write);
};

async function write(): Promise<void> {
  const kinds: ClipboardKinds = {};
  const image = clipboard.readImage();
  if (!image.isEmpty()) kinds['image/png'] = image.toPNG().toString('base64');
  for (const kind of ['text/plain', 'text/html'] as const) {
    if (clipboard.has(kind)) kinds[kind] = clipboard.readBuffer(kind).toString('base64');
  }
  await writeBrowserClipboard(kinds);
}

/** Takes over what a page has copied, unless the host puts something newer there meanwhile. */
export function takeCopied(): Promise<void> {
  const known = hostWrites;
  return queue(async () => {
    const { 'image/png': image = '', ...texts } = await readBrowserClipboard();
    if (hostWrites !== known) return;
    const content = Object.entries(texts).map(
      ([kind, text]) => [kind, Buffer.from(text, 'base64')] as const,
    );
    clipboard.replace(new Map(content), nativeImage.createFromBuffer(Buffer.from(image, 'base64')));
  });
}
