import { observer } from 'mobx-react';
import { useState } from 'react';
import { beginningOf, imgMark2HTML, innerHtml, msgTxt2html } from '../../../shared/messages';
import { number, record, text } from '../../../shared/read';
import { emojis } from '../bubbles/emoji';
import { BEGINNING, isHuge, Unfold } from '../bubbles/height-limit';
import { LazyImage } from '../bubbles/lazy-image';
import { isOurs } from '../links';
import { lineOf, Opening, type Opens } from './parts';

const Content = observer(function Content({
  value,
  hasLinks,
}: {
  value: string;
  hasLinks: boolean;
}) {
  const [isWhole, setWhole] = useState(!isHuge(value));
  const shown = isWhole ? value : beginningOf(value, BEGINNING);
  const mode = hasLinks ? undefined : 'mismatchedUrl';
  const html = msgTxt2html(shown, [], emojis(), undefined, undefined, mode);
  return (
    <>
      <div
        className="card-content"
        // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what the app wrote
        dangerouslySetInnerHTML={innerHtml(imgMark2HTML(html, isOurs))}
      />
      {!isWhole && <Unfold onClick={() => setWhole(true)} />}
    </>
  );
});

export function AppCardBody({
  body,
  isNotice,
  onClick,
}: Opens & { body: unknown; isNotice: boolean }) {
  const { title, image, imageheight, content } = record(body);
  const [heading, words] = [lineOf(title), text(content)];
  if (!heading && !image && !words) return null;
  return (
    <Opening className="card-body" onClick={onClick}>
      {heading && <div className="card-title">{heading}</div>}
      {text(image) && <LazyImage fid={text(image)} imageheight={number(imageheight)} />}
      {words && <Content key={words.length} value={words} hasLinks={isNotice} />}
    </Opening>
  );
}
