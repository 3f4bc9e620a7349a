/*
 * Turns pictures into nodes for the editing area and those nodes back into picture items. A
 * picture with a File is tied to its node by a draft fid, through which the session store finds
 * the File again; one without is shown from the server by its mid. Object URLs are kept per draft
 * fid until release.
 */
import { loginText } from '../../../shared/page';
import { store } from '../../store';
import type { PictureItem } from './api';
import { pictureNode } from './nodes';

/** The pictures of one editor: those from this device live in the conversation's draft. */
export function editorPictures(sessionId: string) {
  const { getDraftFidByFile, getFileByDraftfId } = store.action.session;
  const addresses = new Map<string, string>();

  function addressOf(draftFid: string, file: File): string {
    // One object URL per draft fid: a picture shown a second time shares the first address, and
    // release has just one to revoke.
    const known = addresses.get(draftFid) ?? URL.createObjectURL(file);
    addresses.set(draftFid, known);
    return known;
  }

  const fileOf = (draftFid: string): File | undefined => {
    const file = getFileByDraftfId(draftFid, sessionId);
    return file instanceof File ? file : undefined;
  };

  return {
    toNode(item: PictureItem): HTMLElement {
      const { file, mid = '' } = item;
      if (!file) {
        return pictureNode(item, loginText('imgUrlPrefix') + encodeURIComponent(mid));
      }
      const draftFid = getDraftFidByFile(file, sessionId);
      return pictureNode(item, addressOf(draftFid, file), draftFid);
    },

    /** Nothing where neither this device nor the server has the picture any more. */
    toItem(node: HTMLElement): PictureItem | undefined {
      const { width, height, mid, md5, size, name, ext, draftFid } = node.dataset;
      if (!draftFid)
        return mid ? { key: 'img', width, height, mid, md5, size, name, ext } : undefined;
      const file = fileOf(draftFid);
      return file && { key: 'img', width, height, file };
    },

    release(): void {
      // Revoked addresses can't be loaded again. With the map emptied too, a later toNode makes a
      // new address instead of reusing a dead one.
      for (const address of addresses.values()) URL.revokeObjectURL(address);
      addresses.clear();
    },
  };
}

export type EditorPictures = ReturnType<typeof editorPictures>;
