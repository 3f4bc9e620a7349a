/*
 * Reads the clipboard into text, HTML and files, and writes pictures to it as PNG. Reading joins
 * two sources: paths from the host, if there is a bridge, and the items that the browser gives.
 * Failures are caught here, so callers get less content or false.
 */
import { promptFetch } from '../../../shared/answers/prompt-fetch';
import { getFile, getSnipName } from '../../../shared/host/named-files';
import { getText } from '../../../shared/lang';
import { toast } from '../../../shared/widgets/toast';
import { pathItem } from './host-paths';
import type { IntakeItem } from './items';
import type { ClipboardInfo } from './paste';

const TOAST_SECONDS = 8;

/**
 * 'prompt' counts as allowed, because the browser then asks the user at the call itself. A name
 * that it doesn't know makes the query throw, which counts as refused.
 */
async function isAllowed(name: 'clipboard-read' | 'clipboard-write'): Promise<boolean> {
  try {
    // The names are missing in the types, since not every browser asks for them.
    const { state } = await navigator.permissions.query({ name: name as PermissionName });
    return state === 'granted' || state === 'prompt';
  } catch {
    return false;
  }
}

/**
 * Undefined means that reading failed; an empty clipboard gives a list, and so no toast.
 */
async function readItems(): Promise<ClipboardItems | undefined> {
  if (!(await isAllowed('clipboard-read'))) return undefined;
  return navigator.clipboard.read().catch(() => undefined);
}

/** Reads the clipboard for a menu. */
export async function getClipboardInfos(showNoPermissionToast = false): Promise<ClipboardInfo> {
  const paths = (window.zxBridge?.getClipboardPaths?.() ?? []).map(pathItem);
  const files: IntakeItem[] = [...paths];
  const info: ClipboardInfo = {};

  const take = async (item: ClipboardItem, type: string): Promise<void> => {
    try {
      if (type === 'text/plain') info.text = await (await item.getType(type)).text();
      else if (type === 'text/html') info.html = await (await item.getType(type)).text();
      else if (paths.length === 0) {
        // Reached only without host paths, so a copied file isn't listed twice. 'image/png' is
        // passed on as 'image.png' to get a name.
        const data = await item.getType(type);
        if (data.size > 0) files.push(getFile(data, getSnipName(type.replace('/', '.')), type));
      }
    } catch (error) {
      console.warn('getClipboardInfos.err', error);
    }
  };

  const items = await readItems();
  // `take` catches its own errors, so one unreadable type doesn't lose the others.
  await Promise.all(
    (items ?? []).flatMap((item) => item.types.map((type: string) => take(item, type))),
  );
  if (!items && paths.length === 0 && showNoPermissionToast) {
    const text = '当前场景缺乏剪切板读取权限，请尝试用键盘快捷键粘贴。';
    const content = getText('sendFile.noClipboard', text);
    toast.error({ content, duration: TOAST_SECONDS, closable: true });
  }
  return files.length > 0 ? { ...info, files } : info;
}

/**
 * Draws the picture anew whatever its format, since PNG is the image type that clipboards commonly
 * accept.
 */
async function drawPng(address: string): Promise<Blob> {
  const response = await promptFetch(address);
  const picture = await createImageBitmap(await response.blob());
  const canvas = new OffscreenCanvas(picture.width, picture.height);
  canvas.getContext('2d')?.drawImage(picture, 0, 0);
  return canvas.convertToBlob({ type: 'image/png' });
}

/** Copies a picture. False when it can't be had, or the clipboard refuses. */
export async function loadPng2Clipboard(imageUrl: string): Promise<boolean> {
  try {
    const png = await drawPng(imageUrl);
    if (!(await isAllowed('clipboard-write'))) return false;
    await navigator.clipboard.write([new ClipboardItem({ [png.type]: png })]);
    return true;
  } catch (error) {
    console.warn('clipboard.write.err', error);
    return false;
  }
}
