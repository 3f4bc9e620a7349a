/*
 * Draws the line above an answer that tells what it quotes, and opens the whole of it on a click.
 * The quote is read from the message, then replaced by the client's own copy of the quoted message
 * where quotedHere allows it. Pictures, videos and mixed messages are drawn from the body after
 * the author's name; for the rest the line is made from the summary. Where a double click selects
 * the text, opening is delayed by a timer that the double click can cancel.
 */
import './quote.css';
import { observer } from 'mobx-react';
import { type MouseEvent, type ReactNode, useMemo, useState } from 'react';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { imgError } from '../../../shared/app-config/constants';
import { getText } from '../../../shared/lang';
import { withColon } from '../../../shared/lang/punctuation';
import { beginningOf, decodeHTML, kinds, unkonwnMsg } from '../../../shared/messages';
import { mainAction, mainState } from '../../../shared/page';
import { nameOf } from '../../../shared/records';
import { parseQuoteAuthorName } from '../../../shared/shared-utils';
import { useWhoIs } from '../../store/use-who-is';
import { isAsKnown } from '../../store/who-is';
import type { MessageData } from '../item';
import { sizeWithin } from '../preview/size';
import { openQuoted } from './open';
import { type Quoted, quotedBy, quotedHere } from './quoted';

const THUMBNAIL = 40;
/** The line has no room for more parts. */
const MOST_PARTS = 50;
/** A double click selects the quote, where the user wants that: the single click waits for it. */
const DOUBLE_MS = 250;

/**
 * All quote boxes share this timer, so a click on one quote cancels an opening that another still
 * waits for.
 */
let waiting: ReturnType<typeof setTimeout> | undefined;

function Thumbnail({ body = {} }: Quoted) {
  const image = kinds.image.read(body);
  // Without a mid there is nothing to load, so the error picture stands there from the start. With
  // one, a failed load is tried again when the connection is back.
  const [isBroken, setBroken] = useState(!image.mid);
  useReconnect(() => setBroken(false), isBroken && image.mid !== undefined);
  const address = image.mid && mainAction()?.file.getFileUrlByFid(image.mid, { image_type: 'l' });
  return (
    <img
      className="quote-pic"
      {...sizeWithin(image, THUMBNAIL)}
      src={isBroken ? imgError : address}
      alt={getText('messagePage.body.picture', '[图片]')}
      onError={() => setBroken(true)}
    />
  );
}

const Named = ({ children }: { children: string }) => <b>{children}</b>;

/** What the quoted message holds besides words. */
function contentOf(quoted: Quoted): ReactNode {
  const { type, body = {} } = quoted;
  if (type === kinds.image.type) return <Thumbnail {...quoted} />;
  if (type === kinds.video.type) {
    return <Named>{getText('messagePage.body.video', '[视频]')}</Named>;
  }
  // For any other kind the answer is undefined, which makes lineOf use the summary.
  if (type !== kinds.mixed.type) return undefined;
  const parts = kinds.mixed.read(body).slice(0, MOST_PARTS);
  return parts.map((part, index) =>
    'text' in part ? (
      beginningOf(part.text)
    ) : (
      // biome-ignore lint/suspicious/noArrayIndexKey: the parts have nothing but their order
      <Named key={index}>{getText('messagePage.body.picture', '[图片]')}</Named>
    ),
  );
}

function lineOf(quoted: Quoted): ReactNode {
  const { uid, author = '', summary } = quoted;
  const content = contentOf(quoted);
  const name = withColon(nameOf(uid, author) || '-');
  if (!content) {
    const line = unkonwnMsg(summary && beginningOf(summary));
    // The summary begins with the author's name as his message gives it; his known name replaces
    // it.
    const isSigned = author !== '' && line.startsWith(`@${author}：`);
    return decodeHTML(parseQuoteAuthorName(line, isSigned ? name : undefined));
  }
  return (
    <>
      {name}
      {content}
    </>
  );
}

/** What the message answers to, in one line. A click shows all of it. */
export const QuoteBox = observer(function QuoteBox({ data }: { data: MessageData }) {
  const { msg, isCombine, isCollectionMsg } = data;
  const written = useMemo(() => quotedBy(msg), [msg]);
  const isShown = written && !isCombine && !isCollectionMsg;
  // Stays out of the memo because it reads the store: the quoted message can be recalled or edited
  // while this line is shown, and msg doesn't change with it.
  const quoted = isShown ? quotedHere(written) : undefined;
  const { uid = '', author } = quoted ?? {};
  // Hooks have to run in the same order on every render, so this one gets an empty list when there
  // is nobody to look up, and the return for a missing quote comes after it.
  useWhoIs(uid && !isAsKnown({ uid, n: author }) ? [uid] : []);
  if (!quoted) return null;

  const open = (event: MouseEvent) => {
    event.stopPropagation();
    const point = { x: event.clientX, y: event.clientY };
    clearTimeout(waiting);
    if (!mainState()?.mainInfo.dbclkSelQuote) return openQuoted(quoted, point);
    // A double click arrives as click, click, double click. If the clicks are less than 250 ms
    // apart, the second cancels the timer of the first and starts its own, which select then
    // cancels, so nothing opens.
    waiting = setTimeout(() => openQuoted(quoted, point), DOUBLE_MS);
  };
  const select = ({ currentTarget }: MouseEvent) => {
    if (!mainState()?.mainInfo.dbclkSelQuote) return;
    clearTimeout(waiting);
    getSelection()?.selectAllChildren(currentTarget);
  };
  return (
    // biome-ignore lint/a11y/useSemanticElements: nobody can select the text of a button
    <div
      className="quote-box one-line"
      data-rf-org-msg-id={quoted.id}
      role="button"
      tabIndex={0}
      onClick={open}
      onDoubleClick={select}
      onKeyDown={(event) => event.key === 'Enter' && event.currentTarget.click()}
    >
      {lineOf(quoted)}
    </div>
  );
});
