import './preview.css';
import { type ReactNode, useEffect, useState } from 'react';
import { useLatest } from '../../shared/answers/latest';
import { imgDefault, imgError } from '../../shared/app-config/constants';
import { beginningOf, byType, decodeHTML, kinds } from '../../shared/messages';
import { mainAction } from '../../shared/page';
import { fileSizeFromat, subByteCenter, supUrlProtocol } from '../../shared/shared-utils';
import type { MessageBody } from '../../shared/types';
import { text } from '../../shared/values/read';
import { FileIcon } from '../../shared/widgets/file-icon';
import { Guard } from '../../shared/widgets/guard';
import { SvgIcon } from '../../shared/widgets/svg-icon';
import { LinkPicture } from '../message-view/bubbles/link-card';

interface Previewed {
  msg_type: string | number;
  msg_content: MessageBody;
  /** One line that sums the message up. */
  msgTxt: string;
  /** How many messages are shown together: only one alone has room for a picture. */
  count: number;
}

const NAME_WIDTH = 20;
const NAME_END = 8;
const OF_RECORD = 2;

interface PictureProps {
  picture: { mid?: string; ext?: string; width: number; height: number };
  fuid?: string;
  isVideo?: boolean;
}

function Picture({ picture, fuid, isVideo = false }: PictureProps) {
  const { mid: fid, ext, width, height } = picture;
  // Without an id there is nothing to load, so the error image shows from the start. The initial
  // value counts for the first render only: if the id changes later, the old picture stays until
  // an answer comes.
  const [src, setSrc] = useState<string>(fid ? imgDefault : imgError);
  const latest = useLatest();
  useEffect(() => {
    const asked =
      fid &&
      mainAction()?.file.getFile({
        fid,
        fuid,
        cachePriority: true,
        ...(ext !== 'gif' && { image_type: 'l' }),
        ...(isVideo && { preview: 1 }),
      });
    // Without an id or the page's main action no request was made, and the image stays as it is.
    if (!asked) return;
    // An answer without an address and a failed request both turn into the error image, so this
    // promise doesn't reject.
    const address = asked.then(
      ({ url }) => text(url) || imgError,
      () => imgError,
    );
    void latest.use(address, setSrc);
  }, [latest, fid, fuid, ext, isVideo]);
  // A picture of 300 by 400 gets `scale-height`; one of 400 by 300, or a square one, gets
  // `scale-width`.
  const scale = width < height ? 'scale-height' : 'scale-width';
  // If the error image fails to load as well, setting the same source again changes nothing, so
  // this can't go round in circles.
  return (
    <span className={`${isVideo ? 'video-box' : 'img-box'} ${scale}`}>
      <img src={src} alt="" onError={() => setSrc(imgError)} />
      {isVideo && <SvgIcon type="iconyuyinbofang" />}
    </span>
  );
}

function Link({ msg }: { msg: MessageBody }) {
  // The empty default makes sure that `supUrlProtocol` gets a string when the link has no icon.
  const { title, icon = '', content } = kinds.link.read(msg);
  return (
    <span className="preview-card">
      <LinkPicture address={supUrlProtocol(icon)} />
      <span className="name-and-note">
        <span className="one-line">{title || '-'}</span>
        <small className="one-line">{content}</small>
      </span>
    </span>
  );
}

function File({ msg }: { msg: MessageBody }) {
  const { name, ext, size } = kinds.file.read(msg);
  return (
    <span className="preview-card">
      <FileIcon ext={ext?.toLowerCase()} />
      <span className="name-and-note">
        <span className="one-line" title={name}>
          {subByteCenter(name, NAME_WIDTH, NAME_END)}
        </span>
        <small>{fileSizeFromat(size)}</small>
      </span>
    </span>
  );
}

function MergedRecord({ msg }: { msg: MessageBody }) {
  const { msgs, sum } = kinds.mergedRecord.read(msg);
  // The count is taken before the cut: a record of five shows two messages, both as lines, and one
  // of a single message may show its picture.
  const count = msgs.length;
  // The cut starts at 0, so `index` still matches the record's list of summaries. A message
  // without one gets an empty line.
  return msgs.slice(0, OF_RECORD).map((body, index) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the messages have nothing but their order
    <span key={index} className={count === 1 ? 'c-single' : 'c-multi one-line'}>
      {formatingMsg({
        msg_type: text(body.r?.type) ?? '',
        msg_content: body,
        count,
        msgTxt: sum[index] ?? '',
      })}
    </span>
  ));
}

/** Shows the summary. */
const asLine = (): undefined => undefined;

/**
 * `Preview` calls these as plain functions, not as components, so they can't use hooks themselves.
 * A view that needs state returns an element that has it, as `Picture` does.
 */
const VIEWS = byType<(msg: MessageBody) => ReactNode>({
  image: (msg) => <Picture picture={kinds.image.read(msg)} fuid={msg.u?.uid} />,
  video: (msg) => <Picture picture={kinds.video.read(msg)} fuid={msg.u?.uid} isVideo />,
  link: (msg) => <Link msg={msg} />,
  file: (msg) => <File msg={msg} />,
  mergedRecord: (msg) => <MergedRecord msg={msg} />,
  text: asLine,
  quote: asLine,
  mixed: asLine,
  voice: asLine,
  location: asLine,
  miniApp: asLine,
  nameCard: asLine,
  appCard: asLine,
  strongNotice: asLine,
  tip: asLine,
});

function Preview({ msg_type, msg_content, msgTxt, count }: Previewed) {
  // The type may be a number or a string, while the table is looked up by string.
  const view = count === 1 ? VIEWS[String(msg_type)] : undefined;
  // Several messages together, an unknown type and `asLine` all give undefined here and end at the
  // summary. A merged record with nothing in it doesn't: its element exists and draws nothing.
  return view?.(msg_content) ?? decodeHTML(beginningOf(msgTxt));
}

/** A message small: with its picture or file where it stands alone, else as a line. */
export const formatingMsg = (previewed: Previewed): ReactNode => (
  <Guard of={previewed.msg_content}>
    <Preview {...previewed} />
  </Guard>
);
