/*
 * Draws an app's news as a tip line above a panel with picture, title and button. Title, content
 * and image come from the attachment's body, each read as possibly missing or of another type.
 * Panel and button share one handler.
 */
import type { MouseEvent } from 'react';
import './app-card.css';
import { getText } from '../../../shared/lang';
import { type Rec, record, text } from '../../../shared/values/read';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { LazyImage } from '../bubbles/lazy-image';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { openAttachmentUrl } from './open';
import { lineOf, Opening } from './parts';

/** News of an app: a line, and a panel that leads to all of it. */
export function AppCardArticle({ message, attachment }: { message: BubbleProps; attachment: Rec }) {
  const { title, content, image } = record(attachment.body);
  // The whole attachment goes along because the address to open stands beside the body, not in it.
  const open = (event: MouseEvent) => openAttachmentUrl(event, attachment);
  return (
    <MessageItemFrame {...message} centerTips>
      <div className="msg-tips">{lineOf(content)}</div>
      <Opening className="msg-article" onClick={open}>
        <LazyImage fid={text(image)} />
        <div className="card-title">{lineOf(title)}</div>
        <button type="button" className="card-details" onClick={open}>
          {getText('messageApp.button.more', '查看更多')}
          <SvgIcon type="iconjiantou" />
        </button>
      </Opening>
    </MessageItemFrame>
  );
}
