/*
 * Draws the title, picture and text of a card, where a very long text starts folded until the user
 * unfolds it. AppCardBody reads the raw body and leaves the text to Content, which turns it into
 * HTML.
 */
import { observer } from 'mobx-react';
import { useState } from 'react';
import { imgMark2HTML, msgTxt2html } from '../../../shared/messages';
import { number, record, text } from '../../../shared/values/read';
import { isOurs } from '../../store/links';
import { emojis } from '../bubbles/emoji';
import { isHuge, Unfold } from '../bubbles/height-limit';
import { LazyImage } from '../bubbles/lazy-image';
import { written } from '../bubbles/written';
import { lineOf, Opening, type Opens } from './parts';

const Content = observer(function Content({
  value,
  hasLinks,
}: {
  value: string;
  hasLinks: boolean;
}) {
  // Measured only when Content mounts. Its key is the length of the text, so a text of another
  // length is measured afresh, while one of equal length keeps what the user unfolded.
  const [isFolded, setFolded] = useState(() => isHuge(value));
  const mode = hasLinks ? undefined : 'mismatchedUrl';
  const toHtml = (part: string) =>
    imgMark2HTML(msgTxt2html(part, [], emojis(), undefined, undefined, mode), isOurs);
  return (
    <>
      <div className="card-content" {...written(value, toHtml, isFolded)} />
      {isFolded && <Unfold onClick={() => setFolded(false)} />}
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
  // Without this, a card made of fields alone would get an empty block that can be clicked.
  if (!heading && !image && !words) return null;
  return (
    <Opening className="card-body" onClick={onClick}>
      {heading && <div className="card-title">{heading}</div>}
      {text(image) && <LazyImage fid={text(image)} imageheight={number(imageheight)} />}
      {words && <Content key={words.length} value={words} hasLinks={isNotice} />}
    </Opening>
  );
}
