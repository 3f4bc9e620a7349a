import { getFile, getSnipName } from '../../../shared/host/named-files';
import { getImgFileInfo, isImgFile } from '../../../shared/shared-utils';
import { PICTURE_TEXT } from '../editor/nodes';
import { changeWritten } from '../editor/of-session';
import { type IntakeItem, isFile } from './items';

export interface PictureData {
  file: File;
  /** Pixels. */
  width: number;
  height: number;
  /** A temporary address that shows the picture. */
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

/**
 * Puts them into the message that is being written in a conversation, whichever is open. False when it has
 * no room for them.
 */
export async function insertPictures(
  pictures: readonly PictureData[],
  sessionId: string,
): Promise<boolean> {
  const isInserted = await changeWritten(sessionId, {
    inEditor: (editor) => editor.insertImgs(pictures),
    inDraft({ txt, msgs, ...draft }) {
      const items = pictures.map(({ file, width, height }) => ({
        key: 'img' as const,
        file,
        width,
        height,
      }));
      return {
        ...draft,
        txt: txt + PICTURE_TEXT.repeat(items.length),
        msgs: [...msgs, ...items],
      };
    },
  });
  return isInserted ?? true;
}

/**
 * Puts pictures into the message that is being written. False when others are among them. Large ones take
 * their time: if the user goes to another conversation meanwhile, they aren't for the people there.
 */
export async function insertImgs2MsgIpt(
  items: readonly IntakeItem[],
  renameSnapshot = false,
  sessionId = window._msgInputCom?.sessionId,
): Promise<boolean> {
  const pictures = await getImgDataList(items, renameSnapshot);
  if (!pictures || !sessionId) return false;
  await insertPictures(pictures, sessionId);
  return true;
}
