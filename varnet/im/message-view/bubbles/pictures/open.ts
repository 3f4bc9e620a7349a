import { bus } from '../../../../shared/page';
import type { BubbleProps } from '../../item';

/** A selector for the part of the page whose pictures the viewer pages through. */
function placeOf({ data }: BubbleProps): string {
  if (data.isCombine) return '.combine-detail-list ';
  if (data.isCollectionMsg) return '.collection-msg-list ';
  return data.isChatRecord ? '.record-content ' : '';
}

interface Opened {
  fid?: string;
  url: string;
  width: number;
  height: number;
}

/** Opens the viewer at a picture of a message. */
export function openPicture(message: BubbleProps, { fid, url, width, height }: Opened): void {
  const { data, sessionData } = message;
  const { fromId: fuid, serverId: msgId } = data;
  if (!fid || !fuid) return;
  bus()?.emit('openPicPreview', {
    width,
    height,
    sessionId: sessionData?.id,
    sessionType: sessionData?.type,
    imgs: [{ fid, thumbnailUrl: url, fuid, msgId }],
    defFid: fid,
    imgsSelector: `${placeOf(message)}img[data-fid][data-fuid]`,
  });
}

/** Opens the viewer at a picture that isn't uploaded yet, among the others of its message. */
export function openLocalPicture(
  frame: Element,
  { width, height }: Pick<Opened, 'width' | 'height'>,
) {
  const shown = '.mixed-img-item:not(.img-placeholder) > img';
  const pictures = frame.parentElement?.querySelectorAll<HTMLImageElement>(shown) ?? [];
  const imgs = [...pictures].map(({ src }, fid) => ({ fid, originUrl: src }));
  const defFid = Math.max(
    0,
    [...pictures].findIndex((picture) => frame.contains(picture)),
  );
  if (imgs.length > 0) bus()?.emit('openPicPreview', { imgs, defFid, width, height });
}
