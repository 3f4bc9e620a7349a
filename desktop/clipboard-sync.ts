import { clipboard } from './clipboard';
import { browser } from './engine/browser';
import { unlessGone } from './engine/connection';
import { type ClipboardKinds, readBrowserClipboard, writeBrowserClipboard } from './helper-page';
import { nativeImage } from './native-image';

let writing: Promise<unknown> = Promise.resolve();

/** Resolves when the browser has what the host has put on the clipboard. */
export const clipboardWritten = (): Promise<unknown> => writing;

clipboard.onChange = () => {
  if (browser.isRunning) writing = writing.then(write).catch(unlessGone);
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

/** Takes over what a page has copied. */
export async function takeCopied(): Promise<void> {
  const { 'image/png': image = '', ...texts } = await readBrowserClipboard();
  const content = Object.entries(texts).map(
    ([kind, text]) => [kind, Buffer.from(text, 'base64')] as const,
  );
  clipboard.replace(new Map(content), nativeImage.createFromBuffer(Buffer.from(image, 'base64')));
}
