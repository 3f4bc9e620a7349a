import { uniqBy } from 'lodash-es';
import { imgDefault } from '../../../shared/app-config/constants';

/** A picture that the viewer can show. */
export interface PictureEntry {
  /** The file's id, or the picture's index if it is no file of the server. */
  fid: string | number;
  /** The picture's sender. */
  fuid?: string;
  /** The message that holds the picture. */
  msgId?: string;
  originUrl?: string;
  /** What to show until the picture itself is there. */
  thumbnailUrl?: string;
}

export interface PreviewRequest {
  imgs?: readonly PictureEntry[];
  /** The picture with which to begin. */
  defFid?: string | number;
  /** The first picture's size in pixels. */
  width?: number;
  height?: number;
  /** With a conversation the viewer pages on to its older pictures. */
  sessionId?: string;
  sessionType?: string;
  /** Selects pictures on the page that come before the given ones. */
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
  // Deleted messages stay on the page, but hidden.
  const found = [...matching].filter((picture) => !picture.closest('.is-deleted-msg'));
  // Search results begin with the newest.
  if (found[0]?.closest('.record-content')) found.reverse();
  return uniqBy([...found.map(entryOf), ...imgs], ({ fid }) => String(fid));
}
