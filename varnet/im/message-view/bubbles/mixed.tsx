/*
 * Draws a message made of texts and pictures in one bubble. MixedMessage reads the parts, and each
 * goes by its place to MixedPicture or MixedText. The texts share the message's list of mentioned
 * people, so each is told how many mentions came before it. A message with very many parts is
 * drawn in portions, and the element behind the last drawn part gets the paging ref only while the
 * bubble isn't folded.
 */
import { classNames } from 'component-kit/class-names';
import { sumBy } from 'lodash-es';
import { observer } from 'mobx-react';
import { use, useMemo } from 'react';
import {
  type ImageContent,
  kinds,
  MENTION_END,
  type MixedPart,
  mentionedIn,
  msgTxt2html,
  unkonwnMsg,
} from '../../../shared/messages';
import { verifyFileUrl } from '../../../shared/shared-utils';
import { isOurs } from '../../store/links';
import type { BubbleProps } from '../item';
import { placeOf } from '../preview/size';
import { useLater } from '../use-later';
import { usePages } from '../use-pages';
import { Bubble } from './bubble';
import { emojis } from './emoji';
import { isHuge, Unfold, useHeightLimit, WholeMessages } from './height-limit';
import { useMentionReaders } from './mention-readers';
import { openLocalPicture, openPicture } from './pictures/open';
import { PictureFrame } from './pictures/picture-frame';
import { usePicture } from './pictures/use-picture';
import { REST, written } from './written';

const LARGEST = 320;
const SMALLEST = 3;
/** The composer takes nine pictures. */
const MOST_PARTS = 50;
const OPEN_MS = 300;
const RETRY_MS = 500;

interface MixedTextProps {
  text: string;
  /** How many mentions stand in the parts before it. */
  mentionsBefore: number;
  isFolded: boolean;
  message: BubbleProps;
}

const MixedText = observer(function MixedText(props: MixedTextProps) {
  const { text, mentionsBefore, isFolded, message } = props;
  const { msg, readUids } = message.data;
  // Turns the list so that it starts with this part's own mentions: with people A, B, C, D and two
  // mentions before, it becomes C, D, A, B. Nobody is dropped.
  const people = useMemo(() => {
    const all = mentionedIn(msg);
    return mentionsBefore ? [...all.slice(mentionsBefore), ...all.slice(0, mentionsBefore)] : all;
  }, [msg, mentionsBefore]);
  // This return has to stay below useMemo, since React needs the same hooks in the same order on
  // each render.
  if (text === '\n') return <br />;
  const readers = readUids?.map(String);
  const toHtml = (part: string) => msgTxt2html(part, people, emojis(), message.keyword, readers);
  return <span className="mixed-text" {...written(text, toHtml, isFolded)} />;
});

function MixedPicture({ image, message }: { image: ImageContent; message: BubbleProps }) {
  const { data } = message;
  const { mid, width, height, ext, url: given = '' } = image;
  const isMoving = ext === 'gif';
  // A picture without a mid whose upload is running or has failed is held, so coming into view
  // doesn't make usePicture ask for it. The address in the message is tried first, but only if
  // isOurs accepts it.
  const loading = usePicture({
    image,
    isMoving,
    fuid: data.fromId,
    file: image.file,
    retryMs: RETRY_MS,
    lastUrl: isOurs(given) ? verifyFileUrl(given) : '',
    isHeld: !mid && (data.uploadLoading || data.uploadError),
  });
  const { url } = loading.picture;
  const isSized = width > 0 && height > 0;
  // openPicture does nothing without a mid and a sender, so other pictures take the local way,
  // which needs the frame to find its neighbours on the page.
  const open = useLater((frame: Element) => {
    if (mid && data.fromId) openPicture(message, { fid: mid, url, width, height });
    else openLocalPicture(frame, image);
  }, OPEN_MS);
  return (
    <PictureFrame
      image={image}
      loading={loading}
      message={data}
      size={isSized ? placeOf(image, LARGEST, SMALLEST) : undefined}
      className="mixed-img-item"
      onOpen={open}
    />
  );
}

/** A part's text. After a picture, which has its own line, a further line break would leave a gap. */
function textOf(part: MixedPart, before?: MixedPart): string {
  // A picture part whose image is missing also ends up here and shows the bracketed text. An empty
  // string counts as text and passes.
  if (!('text' in part) || part.text === undefined) return `[${unkonwnMsg(undefined)}]`;
  const { text } = part;
  // Only one break goes: after a picture, "\n\nHi" becomes "\nHi". A part that is just "\n" is
  // kept and becomes a br.
  return before && 'image' in before && text !== '\n' ? text.replace(/^\n/, '') : text;
}

/**
 * Splitting gives one piece more than there are end marks: a text with two marks gives three
 * pieces, so 2. A part without text counts 0.
 */
const mentionsIn = (parts: readonly MixedPart[]): number =>
  sumBy(parts, (part) => ('text' in part ? (part.text?.split(MENTION_END).length ?? 1) - 1 : 0));

const isLong = (part: MixedPart): boolean => 'text' in part && isHuge(part.text ?? '');

/** Text with pictures. */
export function MixedMessage(props: BubbleProps) {
  const { msg } = props.data;
  const parts = kinds.mixed.read(msg);
  const isLarge = parts.length > MOST_PARTS || parts.some(isLong);
  const { limited, isFolded, unfold } = useHeightLimit(msg, isLarge);
  useMentionReaders(props);
  // Where whole messages are wanted, the paging is ignored and no rest element is drawn.
  const isWhole = use(WholeMessages);
  const [count, end] = usePages(MOST_PARTS);
  const shown = isWhole ? parts : parts.slice(0, count);
  return (
    <Bubble message={props} look="mixed" canQuote>
      <div ref={limited} className={classNames('msg-copy-el', isFolded && 'msg-detail-folded')}>
        {shown.map((part, index) => {
          // The parts have nothing but their order.
          const key = String(index);
          return 'image' in part && part.image ? (
            <MixedPicture key={key} image={part.image} message={props} />
          ) : (
            <MixedText
              key={key}
              text={textOf(part, shown[index - 1])}
              mentionsBefore={mentionsIn(shown.slice(0, index))}
              isFolded={isFolded}
              message={props}
            />
          );
        })}
        {shown.length < parts.length && <span className={REST} ref={isFolded ? undefined : end} />}
      </div>
      {isFolded && <Unfold onClick={unfold} />}
    </Bubble>
  );
}
