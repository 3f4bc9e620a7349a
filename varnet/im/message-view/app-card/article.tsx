import './article.css';
import { getText } from '../../../shared/lang';
import { type Rec, record, text } from '../../../shared/read';
import { SvgIcon } from '../../../shared/svg-icon';
import { LazyImage } from '../bubbles/lazy-image';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { openAttachmentUrl } from './open';

const MOST = 600;

/** News of an app: a line, and a panel that leads to all of it. */
export function AppCardArticle({ message, attachment }: { message: BubbleProps; attachment: Rec }) {
  const { title, content, image } = record(attachment.body);
  return (
    <MessageItemFrame {...message} centerTips>
      <div className="msg-tips">{text(content)?.slice(0, MOST)}</div>
      <button
        type="button"
        className="msg-article"
        onClick={(event) => openAttachmentUrl(event, attachment)}
      >
        <LazyImage fid={text(image)} />
        <span className="card-title">{text(title)?.slice(0, MOST)}</span>
        <small>
          {getText('messageApp.button.more', '查看更多')}
          <SvgIcon type="iconjiantou" />
        </small>
      </button>
    </MessageItemFrame>
  );
}
