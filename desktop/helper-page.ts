/*
 * Reads and writes the system's clipboard through a browser page, since only a page has the
 * clipboard's interface. Both directions send the source of a function to the helper page by
 * `runIn` and wait for its result. On the way in, the page fetches the bytes as parcels from an
 * address; on the way out they come back as base64 text.
 */
import { browser } from './engine/browser';
import type { Session } from './engine/connection';
import { leaveParcel, openParcels } from './parcels';

export type ClipboardKind = 'text/plain' | 'text/html' | 'image/png';

/**
 * Runs work that only a page can do in one of our own that nobody sees. In a page that the user works in,
 * the engine would ask him in its name, and refuse as soon as another program has the focus.
 */
const run = (script: string, ...values: unknown[]) => runIn(browser.helper(), script, ...values);

/**
 * `script` is the source of a function and can't see variables from here: what it needs must come
 * in `values`, which go through JSON. The result has to survive the same way, so bytes need
 * another form.
 */
export async function runIn(
  helper: Promise<Session>,
  script: string,
  ...values: unknown[]
): Promise<unknown> {
  const page = await helper;
  // Without `awaitPromise` an async function would give back its promise and not its outcome.
  const { result, exceptionDetails } = await page.send('Runtime.evaluate', {
    expression: `(${script})(...${JSON.stringify(values)})`,
    awaitPromise: true,
    returnByValue: true,
  });
  // A thrown Error has a description with its message; a thrown plain value such as a string may
  // have none, and then the engine's own text has to do.
  if (exceptionDetails) throw new Error(result.description ?? exceptionDetails.text);
  return result.value;
}

/** Replaces what is there. A picture may be of any kind that the browser knows. */
export async function writeBrowserClipboard(kinds: Map<ClipboardKind, Buffer>): Promise<void> {
  const address = await openParcels();
  // Only addresses go into the script, so a large picture doesn't swell the message to the engine.
  const parcels = [...kinds].map(([kind, bytes]) => [kind, address + leaveParcel([bytes])]);
  // Bytes 1 to 3 of a PNG spell "PNG"; such a picture and all text pass as they are, only
  // relabelled with their kind. Other pictures are drawn on a canvas and come out as PNG. An empty
  // map writes an empty text, because a clipboard item needs at least one kind. Backslashes are
  // doubled as the script stands in a template string.
  await run(
    `async (parcels) => {
      const toPng = async (file) => {
        // Bitmaps are known by their content, drawings by their type alone.
        const isDrawing = /^\\s*</.test(await file.slice(0, 99).text());
        const picture = new Image();
        picture.src = URL.createObjectURL(isDrawing ? file.slice(0, file.size, 'image/svg+xml') : file);
        await picture.decode();
        const canvas = new OffscreenCanvas(picture.naturalWidth, picture.naturalHeight);
        canvas.getContext('2d').drawImage(picture, 0, 0);
        URL.revokeObjectURL(picture.src);
        return canvas.convertToBlob();
      };
      const load = async ([kind, address]) => {
        const blob = await (await fetch(address)).blob();
        const isPng = (await blob.slice(1, 4).text()) === 'PNG';
        const isReady = isPng || !kind.startsWith('image');
        return [kind, isReady ? blob.slice(0, blob.size, kind) : await toPng(blob)];
      };
      const content = Object.fromEntries(await Promise.all(parcels.map(load)));
      if (parcels.length) await navigator.clipboard.write([new ClipboardItem(content)]);
      else await navigator.clipboard.writeText('');
    }`,
    parcels,
  );
}

export async function readBrowserClipboard(): Promise<Map<string, Buffer>> {
  // If several items offer the same type, the first one is kept and later ones aren't even read. A
  // data URL's content starts after its first comma, so the slice leaves bare base64.
  const kinds = await run(`async () => {
    const toBase64 = (blob) => new Promise((resolve) => {
      const reader = new FileReader();
      reader.onload = () => resolve(reader.result.slice(reader.result.indexOf(',') + 1));
      reader.readAsDataURL(blob);
    });
    const kinds = {};
    for (const item of await navigator.clipboard.read()) {
      for (const type of item.types) kinds[type] ??= await toBase64(await item.getType(type));
    }
    return kinds;
  }`);
  const texts = Object.entries(kinds as Record<string, string>);
  // Text arrives as bytes too; callers decode it themselves.
  return new Map(texts.map(([kind, text]) => [kind, Buffer.from(text, 'base64')]));
}
