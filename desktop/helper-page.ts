import { browser } from './engine/browser';
import { isHeadless } from './engine/flags';
import type { Tab } from './engine/tab';
import { BrowserWindow } from './window';

/** What the browser's clipboard holds, each kind as Base64. */
export type ClipboardKinds = Partial<Record<'text/plain' | 'text/html' | 'image/png', string>>;

/** The page that runs the work: on a screen the one that the user works in, else a hidden one. */
async function place(): Promise<Tab> {
  const [first] = BrowserWindow.getAllWindows();
  const inUse = BrowserWindow.getFocusedWindow() ?? first;
  return (!isHeadless && (await inUse?.webContents.currentTab())) || browser.helper();
}

async function run(script: string, ...values: unknown[]): Promise<unknown> {
  const call = `(${script})(...${JSON.stringify(values)})`;
  const { value } = await (await place()).runAside(`${call}.then(JSON.stringify)`);
  return value && JSON.parse(value);
}

const BYTES = `(text) => Uint8Array.from(atob(text), (letter) => letter.charCodeAt(0))`;
const BASE64 = `(blob) => new Promise((resolve) => {
  const reader = new FileReader();
  reader.onload = () => resolve(reader.result.slice(reader.result.indexOf(',') + 1));
  reader.readAsDataURL(blob);
})`;

/** Turns a picture of any kind that the browser knows into PNG. */
export async function toPng(picture: Buffer): Promise<Buffer> {
  const png = await run(
    `async (text) => {
      const picture = await createImageBitmap(new Blob([(${BYTES})(text)]));
      const canvas = new OffscreenCanvas(picture.width, picture.height);
      canvas.getContext('2d').drawImage(picture, 0, 0);
      return (${BASE64})(await canvas.convertToBlob());
    }`,
    picture.toString('base64'),
  );
  return Buffer.from(String(png), 'base64');
}

export async function writeBrowserClipboard(kinds: ClipboardKinds): Promise<void> {
  await run(
    `async (kinds) => {
      const blobs = Object.entries(kinds).map(([type, text]) => [
        type,
        new Blob([(${BYTES})(text)], { type }),
      ]);
      if (blobs.length) await navigator.clipboard.write([new ClipboardItem(Object.fromEntries(blobs))]);
      else await navigator.clipboard.writeText('');
    }`,
    kinds,
  );
}

export async function readBrowserClipboard(): Promise<ClipboardKinds> {
  const kinds = await run(`async () => {
    const kinds = {};
    for (const item of await navigator.clipboard.read()) {
      for (const type of item.types) kinds[type] ??= await (${BASE64})(await item.getType(type));
    }
    return kinds;
  }`);
  return kinds as ClipboardKinds;
}
