import { promptFetch } from '../answers/prompt-fetch';
import { loginText } from '../page';
import { loadImage } from './images';

declare global {
  /** Makes the clipboard functions tell what they did. */
  var _wvq_debug_clipboard: boolean;
}

globalThis._wvq_debug_clipboard = false;

function debug(...what: unknown[]): void {
  if (globalThis._wvq_debug_clipboard) console.log('[clipboard]', ...what);
}

/** False instead of an error: the clipboard is missing on plain http pages, and may refuse. */
async function attempt(action: () => Promise<boolean>): Promise<boolean> {
  try {
    const done = await action();
    debug(done);
    return done;
  } catch (error) {
    debug(error);
    return false;
  }
}

/** Messages show a medium-sized variant; what is copied is the picture itself. */
function fullAddress(picture: HTMLImageElement): string {
  const { fid } = picture.dataset;
  const prefix = loginText('imgUrlPrefix');
  return fid && prefix && /_m\.[a-z\d]+\?/.test(picture.src) ? prefix + fid : picture.src;
}

/** The clipboard takes PNG only. */
async function toPng(data: Blob): Promise<Blob | null> {
  if (data.type === 'image/png') return data;
  const address = URL.createObjectURL(data);
  try {
    const image = await loadImage(address);
    const canvas = document.createElement('canvas');
    canvas.width = image.naturalWidth;
    canvas.height = image.naturalHeight;
    canvas.getContext('2d')?.drawImage(image, 0, 0);
    return await new Promise((resolve) => canvas.toBlob(resolve, 'image/png'));
  } finally {
    URL.revokeObjectURL(address);
  }
}

async function fetchPng(picture: HTMLImageElement): Promise<Blob | null> {
  try {
    const response = await promptFetch(fullAddress(picture));
    return response.ok ? await toPng(await response.blob()) : null;
  } catch (error) {
    debug(error);
    return null;
  }
}

/** Writes an element as HTML and text, and its picture; with `imageOnly` the picture alone. */
export function copyElsToClipboard(
  element: HTMLElement,
  text = '',
  imageOnly = false,
): Promise<boolean> {
  return attempt(async () => {
    const inner = imageOnly ? element.querySelector('img') : null;
    const picture = element instanceof HTMLImageElement ? element : inner;
    const png = picture?.src ? await fetchPng(picture) : null;
    if (imageOnly && !png) return false;
    // biome-ignore lint/performance/useDomNodeTextContent: what the user sees, without hidden parts
    const texts = { 'text/html': element.outerHTML, 'text/plain': text || element.innerText };
    const item = { ...(png && { 'image/png': png }), ...(!imageOnly && texts) };
    await navigator.clipboard.write([new ClipboardItem(item)]);
    return true;
  });
}

/** Copies what the user would get by selecting the element and copying. */
function copyBySelection(element: HTMLElement): boolean {
  const selection = getSelection();
  const parent = element.parentElement;
  if (!selection || !parent) return false;
  const { userSelect } = parent.style;
  if (getComputedStyle(parent).userSelect === 'none') parent.style.userSelect = 'text';
  try {
    const range = document.createRange();
    range.selectNode(element);
    selection.removeAllRanges();
    selection.addRange(range);
    return document.execCommand('copy');
  } finally {
    selection.removeAllRanges();
    parent.style.userSelect = userSelect;
  }
}

export async function copyElement(element: HTMLElement, text = ''): Promise<boolean> {
  if (await copyElsToClipboard(element, text)) return true;
  return attempt(async () => copyBySelection(element));
}

export function copyText(text: string): Promise<boolean> {
  return attempt(async () => {
    await navigator.clipboard.writeText(text);
    return true;
  });
}
