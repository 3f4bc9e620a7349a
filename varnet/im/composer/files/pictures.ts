import { getImgFileInfo, isImgFile } from '../../../shared/shared-utils';
import { type IntakeItem, isFile } from './items';
import { getFile, getSnipName } from './names';

export interface PictureData {
  file: File;
  /** Pixels. */
  width: number;
  height: number;
  /** Shows the picture for a moment. */
  blobUrl: string;
}

/** A file that was copied from a screen or a page gets a name that says when. */
export async function named(file: File): Promise<File> {
  const name = getSnipName(file.name);
  if (name === file.name) return file;
  try {
    return getFile(await file.arrayBuffer(), name);
  } catch (error) {
    console.warn('尝试从剪切板读取截图失败：', error);
    return file;
  }
}

async function look(file: File, renames: boolean): Promise<PictureData | undefined> {
  const { width = 0, height = 0, blobUrl } = await getImgFileInfo(file);
  return blobUrl ? { file: renames ? await named(file) : file, width, height, blobUrl } : undefined;
}

/** In the order of the items; null unless all of them are pictures. */
export async function getImgDataList(
  items: readonly IntakeItem[],
  renameSnapshot = false,
): Promise<PictureData[] | null> {
  const files = items.filter(isFile).filter(({ name }) => isImgFile(name));
  if (files.length < items.length) return null;
  const looked = await Promise.all(files.map((file) => look(file, renameSnapshot)));
  const pictures = looked.filter((picture) => picture !== undefined);
  return pictures.length < items.length ? null : pictures;
}

/** Puts pictures into the message that is being written. False when others are among them. */
export async function insertImgs2MsgIpt(
  items: readonly IntakeItem[],
  renameSnapshot = false,
): Promise<boolean> {
  const editor = window._msgInputCom;
  const pictures = await getImgDataList(items, renameSnapshot);
  if (!pictures || !editor) return false;
  // Whoever has gone to another conversation meanwhile didn't mean them for the people there.
  if (editor === window._msgInputCom) editor.insertImgs(pictures);
  return true;
}
