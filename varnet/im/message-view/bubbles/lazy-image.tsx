/*
 * Shows a picture by its file id, in a box that can have its height before the picture arrives.
 * LazyImage makes its own MessageItemParts and provides them as context to Picture, so loading
 * follows this box and not the whole message. An owner can get hold of the same parts through the
 * ref.
 */
import '../preview/spinner.css';
import './lazy-image.css';
import { classNames } from 'component-kit/class-names';
import { type Ref, use, useImperativeHandle, useState } from 'react';
import { number } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { MessageItemContext, type MessageItemHandle, MessageItemParts, useLazyLoad } from '../item';
import { usePicture } from './pictures/use-picture';

interface LazyImageProps {
  fid?: string;
  /** Pixels, where the app has said. */
  imageheight?: string | number;
  /** Load only when the owner says so, by the handle. */
  hasLazyLoad?: boolean;
  ref?: Ref<MessageItemHandle>;
}

const TALLEST = 400;
const RETRY_MS = 300;

function Picture({ fid }: { fid: string }) {
  const image = { mid: fid, width: 0, height: 0, size: 0, isSticker: false };
  const { picture, retry, onLoad, onError } = usePicture({
    image,
    isMoving: false,
    retryMs: RETRY_MS,
  });
  const { stage, url } = picture;
  if (stage === 'gone' || stage === 'unanswered') {
    return (
      <button type="button" onClick={retry}>
        <SvgIcon type="picture-gone" />
      </button>
    );
  }
  // The image is mounted before the stage is "shown", since its load and error events have to
  // reach usePicture; the spinner stays beside it until then.
  return (
    <>
      {url && <img src={url} alt="" onLoad={onLoad} onError={onError} />}
      {stage !== 'shown' && <i className="pic-spinner" />}
    </>
  );
}

/** The picture of an app's message, in a box that is there before it. */
export function LazyImage({ fid, imageheight, hasLazyLoad = false, ref }: LazyImageProps) {
  const isInMessage = use(MessageItemContext) !== null;
  // Created once, so a later change of hasLazyLoad doesn't alter what the parts were built with.
  const [parts] = useState(() => new MessageItemParts(hasLazyLoad || isInMessage));
  useImperativeHandle(ref, () => parts, [parts]);
  useLazyLoad(() => {
    if (!hasLazyLoad) parts.lazyLoad();
  });
  // Has to stay below the hooks, which must run in the same order on each render.
  if (!fid) return null;
  // An imageheight of 900 gives a box of 400 pixels, 250 stays 250; without a height above 0 the
  // box gets no fixed one.
  const height = Math.min(number(imageheight), TALLEST);
  return (
    <div
      ref={parts.setElement}
      className={classNames('lazy-image', height > 0 && 'has-height')}
      style={height > 0 ? { height } : undefined}
    >
      <MessageItemContext value={parts}>
        <Picture key={fid} fid={fid} />
      </MessageItemContext>
    </div>
  );
}
