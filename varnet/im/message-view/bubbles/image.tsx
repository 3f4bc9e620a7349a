/*
 * Draws a picture or sticker in its bubble and opens it on demand. The message's content goes to
 * usePicture, whose stage and url drive the frame, and an address that has proved to load is
 * written back to the stored message.
 */
import { classNames } from 'component-kit/class-names';
import { useEffect } from 'react';
import { hasEmojiReplys, isOpenEmojiReply, kinds } from '../../../shared/messages';
import { verifyFileUrl } from '../../../shared/shared-utils';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { placeOf } from '../preview/size';
import { useLater } from '../use-later';
import { Bubble } from './bubble';
import { openPicture } from './pictures/open';
import { PictureFrame } from './pictures/picture-frame';
import { usePicture } from './pictures/use-picture';

const LARGEST = 320;
const LARGEST_MOVING = 120;
const SMALLEST = 36;
const OPEN_MS = 300;
const RETRY_MS = 300;

/** A picture, or a sticker. */
export function ImageMessage(props: BubbleProps) {
  const { data, isCollection } = props;
  const image = kinds.image.read(data.msg);
  // Stickers came without an extension once.
  const isMoving = (image.ext ?? 'gif') === 'gif';
  const { serverId, uploadLoading, uploadError } = data;
  // While the upload runs, or after it has failed, isHeld keeps the picture back. A file attached
  // to the message takes precedence over the one in its content.
  const loading = usePicture({
    image,
    isMoving,
    fuid: data.fromId,
    lastUrl: verifyFileUrl(data.url),
    file: data.file ?? image.file,
    isHeld: uploadLoading || uploadError,
    retryMs: RETRY_MS,
    takesNo: true,
  });
  const { url, stage } = loading.picture;
  // The address is kept with the message, which shows it at once when it is drawn again.
  const isNew = stage === 'shown' && !url.startsWith('blob:') && url !== data.url && !data.original;
  // Merging makes data.url equal to url, which turns isNew false, so the effect settles after one
  // write. Blob addresses are left out because they die with the page that made them.
  useEffect(() => {
    if (serverId && isNew) store.action.message.mergeMsgInfo(serverId, { url });
  }, [serverId, isNew, url]);

  const { mid, width, height } = image;
  const open = useLater(() => openPicture(props, { fid: mid, url, width, height }), OPEN_MS);
  // The reaction class wins over the one for moving pictures: a GIF with reactions gets
  // has-emoji-reply alone.
  const hasReactions = !isCollection && isOpenEmojiReply() && hasEmojiReplys(data);
  return (
    <Bubble
      message={props}
      look="img"
      canQuote
      className={classNames(hasReactions ? 'has-emoji-reply' : isMoving && 'is-gif')}
    >
      <PictureFrame
        image={image}
        loading={loading}
        message={data}
        size={placeOf(image, isMoving ? LARGEST_MOVING : LARGEST, SMALLEST)}
        isSending={uploadLoading}
        className="msg-copy-el"
        onOpen={open}
      />
    </Bubble>
  );
}
