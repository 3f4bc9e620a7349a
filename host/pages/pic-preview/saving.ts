/*
 * Asks the host to save a picture and, when the host reports a completed download, shows a toast
 * whose button opens the folder of the latest saved file.
 */
import type { PicHost } from '../../pageinit/pic-preview';
import { Toast } from './toasts';

const PAUSE_MS = 150;
const TOAST_MS = 4000;

/** Saves pictures, and says where to find them. The function returned saves one. */
export function makeSaving(host: PicHost): (url: string) => void {
  let lastClick = 0;
  let savedPath = '';
  const toast = new Toast('.saved', () => {
    if (savedPath) host.send('showFileInFolder', savedPath);
  });

  host.listen('downloadFile', (progress) => {
    // Object() turns null or undefined into an empty object, so an empty report is ignored instead
    // of throwing.
    const { type, state, savePath } = Object(progress) as Record<string, unknown>;
    if (type !== 'done' || state !== 'completed') return;
    savedPath = String(savePath);
    toast.show(TOAST_MS);
  });

  return (url) => {
    const now = Date.now();
    // Dropped clicks don't move lastClick, so the pause runs from the last click that was sent.
    if (!url || now - lastClick < PAUSE_MS) return;
    lastClick = now;
    host.send('savePicture', url);
  };
}
