import { uniqBy } from 'lodash-es';
import { imgDefault } from '../../../shared/app-config/constants';

/** A picture that the viewer can show. */
export interface PictureEntry {
  /** The file; a place in the list for pictures that are no file of the server. */
  fid: string | number;
  /** Who has sent it. */
  fuid?: string;
  /** The message that holds it. */
  msgId?: string;
  originUrl?: string;
  /** What is shown until the picture itself is there. */
  thumbnailUrl?: string;
}

export interface PreviewRequest {
  imgs?: readonly PictureEntry[];
  /** The one to begin with. */
  defFid?: string | number;
  /** Pixels of that one. */
  width?: number;
  height?: number;
  /** With a conversation the viewer pages on to its older pictures. */
  sessionId?: string;
  sessionType?: string;
  /** Pictures on the page that stand before the given ones. */
  imgsSelector?: string;
}

const entryOf = ({ dataset, src }: HTMLImageElement): PictureEntry => ({
  fid: dataset.fid ?? '',
  fuid: dataset.fuid,
  msgId: dataset.msgId,
  thumbnailUrl: src || imgDefault,
});

/** The pictures of a request, oldest first, each once. */
export function picturesOf({ imgs = [], imgsSelector }: PreviewRequest): PictureEntry[] {
  const matching = imgsSelector ? document.querySelectorAll<HTMLImageElement>(imgsSelector) : [];
  // Deleted messages keep their place on the page, and aren't seen.
  const found = [...matching].filter((picture) => !picture.closest('.is-deleted-msg'));
  // Search results begin with the newest.
  if (found[0]?.closest('.record-content')) found.reverse();
  return uniqBy([...found.map(entryOf), ...imgs], ({ fid }) => String(fid));
}
