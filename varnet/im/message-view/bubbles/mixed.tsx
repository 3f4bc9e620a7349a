import { classNames } from 'component-kit/class-names';
import {
  type ImageContent,
  innerHtml,
  kinds,
  type MixedPart,
  msgTxt2html,
  unkonwnMsg,
} from '../../../shared/messages';
import { verifyFileUrl } from '../../../shared/shared-utils';
import type { BubbleProps } from '../item';
import { isOurs } from '../links';
import { placeOf } from '../preview/size';
import { useLater } from '../use-later';
import { Bubble } from './bubble';
import { emojis } from './emoji';
import { Unfold, useHeightLimit } from './height-limit';
import { useMentionReaders } from './mention-readers';
import { openPicture } from './pictures/open';
import { PictureFrame } from './pictures/picture-frame';
import { usePicture } from './pictures/use-picture';

const LARGEST = 320;
const LARGEST_MOVING = 120;
const SMALLEST = 3;
const OPEN_MS = 300;
const RETRY_MS = 500;

function MixedText({ text, message }: { text: string; message: BubbleProps }) {
  if (text === '\n') return <br />;
  const { msg, readUids } = message.data;
  const people = msg.at ?? msg.client_at;
  const readers = readUids?.map(String);
  return (
    <span
      className="mixed-text"
      // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what people wrote
      dangerouslySetInnerHTML={innerHtml(
        msgTxt2html(text, people, emojis(), message.keyword, readers),
      )}
    />
  );
}

function MixedPicture({ image, message }: { image: ImageContent; message: BubbleProps }) {
  const { data } = message;
  const { mid, width, height, ext, url: given = '' } = image;
  const isMoving = ext === 'gif';
  const loading = usePicture({
    ...{ image, isMoving, fuid: data.fromId, file: image.file, retryMs: RETRY_MS },
    lastUrl: isOurs(given) ? verifyFileUrl(given) : '',
    isHeld: !mid && (data.uploadLoading || data.uploadError),
  });
  const { url } = loading.picture;
  const open = useLater(() => openPicture(message, { fid: mid, url, width, height }), OPEN_MS);
  return (
    <PictureFrame
      {...{ image, loading }}
      message={data}
      size={placeOf(image, isMoving ? LARGEST_MOVING : LARGEST, SMALLEST)}
      className="mixed-img-item"
      onOpen={open}
    />
  );
}

function Part({ part, message }: { part: MixedPart; message: BubbleProps }) {
  if ('image' in part && part.image) return <MixedPicture image={part.image} message={message} />;
  const text = 'text' in part ? part.text : undefined;
  return <MixedText text={text ?? `[${unkonwnMsg(undefined)}]`} message={message} />;
}

/** Text with pictures. */
export function MixedMessage(props: BubbleProps) {
  const { limited, isFolded, unfold } = useHeightLimit();
  useMentionReaders(props);
  return (
    <Bubble message={props} look="mixed" canQuote>
      <div ref={limited} className={classNames('msg-copy-el', isFolded && 'msg-detail-folded')}>
        {kinds.mixed.read(props.data.msg).map((part, index) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: the parts have nothing but their order
          <Part key={index} part={part} message={props} />
        ))}
      </div>
      {isFolded && <Unfold onClick={unfold} />}
    </Bubble>
  );
}
