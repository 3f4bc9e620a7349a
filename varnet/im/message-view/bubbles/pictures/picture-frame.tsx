import './pictures.css';
import '../../preview/spinner.css';
import { classNames } from 'component-kit/class-names';
import ondrel from 'ondrel';
import { imgDefault, imgError } from '../../../../shared/app-config/constants';
import { getText } from '../../../../shared/lang';
import type { ImageContent } from '../../../../shared/messages';
import { mainAction } from '../../../../shared/page';
import type { Size } from '../../../../shared/shared-utils/images';
import { SvgIcon } from '../../../../shared/widgets/svg-icon';
import type { MessageData } from '../../item';
import type { usePicture } from './use-picture';

interface PictureFrameProps {
  image: ImageContent;
  message: MessageData;
  /** Absent if the message doesn't tell the size: the picture then takes its own once it is loaded. */
  size?: Size;
  loading: ReturnType<typeof usePicture>;
  /** Covers the picture with a sign that it is on its way. */
  isSending?: boolean;
  className?: string;
  onOpen(frame: Element): void;
}

/** What the viewer, the message's menu and those who drag a picture out of the window read from it. */
function pictureMarks(
  { mid, name, width, height, size, md5, ext }: ImageContent,
  data: MessageData,
) {
  const marks = {
    'data-fid': mid,
    'data-fuid': data.fromId,
    'data-msg-id': data.serverId,
    'data-mid': mid,
    'data-md5': md5,
    'data-name': name ?? mid,
    'data-ext': ext,
    'data-width': width,
    'data-height': height,
    'data-size': size,
  };
  const file = { width, height, md5, mid, name: name ?? mid, ext, size };
  return { ...marks, ...mainAction()?.mainInfo.getDragMsgAttrs(ondrel.MESSAGE_TYPE_IMG, file) };
}

const BROKEN = ['gone', 'unanswered'];
/**
 * Only these stages show a spinner: while one turns anywhere on the page, every frame is drawn
 * again, and typing gets slow.
 */
const LOADING = ['asking', 'known', 'found'];

/** A picture in the room that was kept for it. A click opens it, or asks for it again. */
export function PictureFrame(props: PictureFrameProps) {
  const { image, message, size, loading, isSending, className, onOpen } = props;
  const { picture, retry, onLoad, onError } = loading;
  const { stage, url, refusal } = picture;
  const isShown = stage === 'shown';
  const isBroken = BROKEN.includes(stage);
  const again = getText('messagePage.body.pictureAgain', '图片加载失败，点击重试');
  return (
    <button
      type="button"
      className={classNames(
        'pic-frame',
        !size && 'has-no-size',
        !isShown && 'img-placeholder',
        className,
      )}
      style={size && { width: size.width, aspectRatio: `${size.width} / ${size.height}` }}
      title={isBroken ? refusal || again : undefined}
      onClick={({ currentTarget }) => (isShown ? onOpen(currentTarget) : retry())}
    >
      <img
        {...pictureMarks(image, message)}
        className="item-pic"
        src={url || (isBroken ? imgError : imgDefault)}
        alt={getText('messagePage.body.picture', '[图片]')}
        // The events of the placeholder pictures don't count.
        onLoad={url && !isShown ? onLoad : undefined}
        onError={url ? onError : undefined}
      />
      {!isShown && <SvgIcon type={isBroken ? 'picture-gone' : 'picture'} />}
      {(LOADING.includes(stage) || isSending) && <i className="pic-spinner" />}
    </button>
  );
}
