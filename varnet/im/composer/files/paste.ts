import settings from '../../../../settings.json';
import { getEntryListByTransItems } from './entries';
import type { IntakeItem } from './items';
import { isFile } from './items';
import { isFileCountErr } from './limits';
import { insertImgs2MsgIpt, named } from './pictures';

/** What is on the clipboard; what isn't there is absent. */
export interface ClipboardInfo {
  files?: readonly IntakeItem[] | null;
  html?: string;
  text?: string;
}

/** An input method that pastes a picture adds an empty file of its own. */
function withoutInputMethods(files: readonly File[]): File[] {
  const isTheirs = ({ path = '' }: File) =>
    settings.inputMethodPictures.some((folder) => path.includes(folder));
  const real = files.some(isTheirs) ? files.filter(({ size }) => size > 0) : files;
  return real.filter(({ name, path }) => name !== path);
}

/** Takes what was pasted. A single picture goes into the message at once, and nothing is left to be done. */
export async function getPasteDataByEvt({ clipboardData }: ClipboardEvent): Promise<ClipboardInfo> {
  if (!clipboardData || isFileCountErr(clipboardData.items.length)) return {};
  // Read before the first `await`: after the event the data is gone.
  const html = clipboardData.getData('text/html');
  const text = clipboardData.getData('text/plain');
  const items = getEntryListByTransItems(
    [...clipboardData.items].filter(({ kind }) => kind === 'file'),
  );
  const files = withoutInputMethods([...clipboardData.files]);

  if (files.length === 1 && (await insertImgs2MsgIpt(files, true))) return {};
  const [only] = items;
  const shown = items.length === 1 && isFile(only) ? [await named(only)] : items;
  return { files: shown.length > 0 ? shown : null, html, text };
}
