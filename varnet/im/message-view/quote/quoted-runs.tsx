/*
 * Shows a quoted message made of texts and pictures, a page of parts at a time. The marker after
 * the drawn parts carries the ref from usePages and is there only while parts remain. A picture
 * gets its room from placeOf before it loads, and a click on it hands the viewer the whole list of
 * pictures, including those not drawn yet.
 */
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { useState } from 'react';
import { imgError } from '../../../shared/app-config/constants';
import { getText } from '../../../shared/lang';
import {
  type ImageContent,
  type MixedPart,
  msgTxt2html,
  unkonwnMsg,
} from '../../../shared/messages';
import { bus, mainAction } from '../../../shared/page';
import { emojis } from '../bubbles/emoji';
import { written } from '../bubbles/written';
import { placeOf } from '../preview/size';
import { usePages } from '../use-pages';

const LARGEST = 200;
const SMALLEST = 30;

const addressOf = (mid = ''): string => mainAction()?.file.getFileUrlByFid(mid) ?? '';

const imageOf = (part: MixedPart) => ('image' in part ? part.image : undefined);

const toHtml = (text: string): string => msgTxt2html(text, [], emojis());

const Run = observer(({ text }: { text: string }) =>
  text === '\n' ? <br /> : <span className="mixed-text" {...written(text, toHtml)} />,
);

function Picture({ image, onOpen }: { image: ImageContent; onOpen(): void }) {
  // A picture without a mid is broken from the start, and a broken one has no click handler, so
  // the viewer isn't opened for it.
  const [isBroken, setBroken] = useState(!image.mid);
  return (
    <button
      type="button"
      className={classNames('quote-run-pic', isBroken && 'is-broken')}
      style={placeOf(image, LARGEST, SMALLEST)}
      onClick={isBroken ? undefined : onOpen}
    >
      <img
        src={isBroken ? imgError : addressOf(image.mid)}
        alt={getText('messagePage.body.picture', '[图片]')}
        onError={() => setBroken(true)}
      />
    </button>
  );
}

/** A quoted text with its pictures. */
export function QuotedRuns({ parts }: { parts: readonly MixedPart[] }) {
  const [count, end] = usePages();
  // The empty array adds nothing to the result: a text, picture a, a picture without a mid and
  // picture b give just a and b.
  const images = parts.flatMap((part) => imageOf(part)?.mid ?? []);
  const open = ({ mid, width, height }: ImageContent) =>
    bus()?.emit('openPicPreview', {
      defFid: mid,
      width,
      height,
      imgs: images.map((fid) => ({ fid, originUrl: addressOf(fid) })),
    });
  return (
    <div className="quote-text">
      {parts.slice(0, count).map((part, index) => {
        const image = imageOf(part);
        const text = 'text' in part ? part.text : undefined;
        // The parts have nothing but their order.
        const key = String(index);
        if (image) return <Picture key={key} image={image} onOpen={() => open(image)} />;
        // A part that is neither picture nor text gets a placeholder in brackets, while an empty
        // text stays empty.
        return <Run key={key} text={text ?? `[${unkonwnMsg(undefined)}]`} />;
      })}
      {count < parts.length && <div ref={end} />}
    </div>
  );
}
