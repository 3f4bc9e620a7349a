/*
 * Draws a video as a still picture that starts playing on a click. Film gets the still's address
 * from useMediaAddress and turns into a retry button when that fails or the message has no mid.
 * VideoMessage puts it into a bubble and gives it a class if reactions are shown with it.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useRef } from 'react';
import { getText } from '../../../shared/lang';
import { hasEmojiReplys, kinds } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import type { BubbleProps, MessageData } from '../item';
import { placeOf } from '../preview/size';
import { canReact } from '../reactions';
import { playVideo } from '../video';
import { Bubble } from './bubble';
import { useMediaAddress } from './files/use-media-address';

const LARGEST = 200;
const SMALLEST = 30;

const Film = observer(function Film({ msg, fromId }: MessageData) {
  const film = kinds.video.read(msg);
  const { mid, width, height } = film;
  const { url, turn, hasError, retry, ask, fail } = useMediaAddress({
    fid: mid,
    fuid: fromId,
    preview: 1,
  });
  // Tells whether the address has already been asked for again after a failed load. It is a ref
  // because changing it needn't draw anything.
  const isFresh = useRef(false);
  const isSized = width > 0 && height > 0;
  const place = isSized ? placeOf(film, LARGEST, SMALLEST) : undefined;
  // Only the width is fixed, and the height follows from the ratio: a place of 200 by 100 gives
  // "200 / 100", so the shape holds if the box gets narrower.
  const style = place && { width: place.width, aspectRatio: `${place.width} / ${place.height}` };
  // The error button takes the same style as the picture, so the room in the list stays the same
  // when one replaces the other.
  if (hasError || !mid) {
    return (
      <button
        type="button"
        className="msg-video-box-error"
        style={style}
        title={getText('button.retry', '重试')}
        onClick={() => retry()}
      >
        <SvgIcon type="video-gone" />
        <span>{getText('messagePageBody.error.videoDelete', '视频异常，可能已清理')}</span>
      </button>
    );
  }
  // The first failure asks for the address once more, as the old one may no longer work. A further
  // failure goes to fail.
  const onError = () => {
    if (isFresh.current) return fail();
    isFresh.current = true;
    void ask(false);
  };
  const drag = mainAction()?.mainInfo.getDragMsgAttrs(ondrel.MESSAGE_TYPE_VIDEO, { ...film });
  return (
    <button
      type="button"
      className="msg-video-box"
      style={style}
      title={getText('messagePage.video.play', '播放视频')}
      {...drag}
      onClick={() => playVideo({ fuid: fromId, fid: mid, posterUrl: url })}
    >
      {url ? (
        <img key={turn} src={url} alt="" onError={onError} draggable={false} />
      ) : (
        <SvgIcon type="picture" />
      )}
      {isSized && (
        <span className="msg-video-play">
          <SvgIcon type="iconyuyinbofang" />
        </span>
      )}
    </button>
  );
});

/** A film. It plays over the window. */
export const VideoMessage = observer(function VideoMessage(props: BubbleProps) {
  const { data, isCollection } = props;
  const isFramed = hasEmojiReplys(data) && canReact(props);
  // Film has the mid as its key, so another video in the same message mounts a new Film, whose
  // isFresh starts at false.
  return (
    <Bubble
      message={props}
      look="video"
      className={classNames(isFramed && 'has-emoji-reply', isCollection && 'is-collection')}
    >
      <Film key={kinds.video.read(data.msg).mid} {...data} />
    </Bubble>
  );
});
