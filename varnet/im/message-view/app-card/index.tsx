import './app-card.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type MouseEvent, useLayoutEffect, useState } from 'react';
import { getText } from '../../../shared/lang';
import { kinds, notPlatformSupport } from '../../../shared/messages';
import { list, type Rec, record, text } from '../../../shared/read';
import { store } from '../../store';
import { Bubble } from '../bubbles/bubble';
import { SummaryMessage } from '../bubbles/summary';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { AppCardArticle } from './article';
import { CardForm } from './card-form';
import { AppCardForm } from './form';
import { openAttachmentUrl } from './open';
import * as parts from './parts';
import { pressing } from './press';

declare global {
  /** App conversations whose messages stay cards, though their app sends articles. */
  var _not_app_ids: readonly string[] | undefined;
}

const { CONVERSATION_TYPE_APP: APP, CONVERSATION_TYPE_GROUP: GROUP } = ondrel;
const OWN_LOGO = '1';
const ARTICLES = '1';
/** Nobody fills in more; a page that draws them stands still. */
const MOST_FIELDS = 500;

/** Whether there is something to draw that can be drawn. */
function isCard({ head, body, fields, action, footer, url }: Rec): boolean {
  const { title, content, image } = record(body);
  const isSaying = [record(head).text, title, content, image, url].some(text);
  const isAsking = [fields, action, footer].some((part) => list(part).length > 0);
  return (isSaying || isAsking) && list(fields).length <= MOST_FIELDS;
}

const hasArticles = ({ id = '', type }: { id?: string; type?: string } = {}): boolean =>
  type === APP &&
  text(store.state.app.appInfo.get(id)?.extendType) === ARTICLES &&
  !globalThis._not_app_ids?.includes(id);

/** What stands in the card, and what the user does with it. */
export const AppCard = observer(function AppCard({
  data,
  sessionData,
}: Pick<BubbleProps, 'data' | 'sessionData'>) {
  const { msg } = data;
  const [form] = useState(() => new CardForm(msg));
  const [press] = useState(() => pressing(form));
  useLayoutEffect(() => form.follow(msg), [form, msg]);

  const { attachment, isOpen, isSending, hasMore } = form;
  const { head, body, footer, action, url, avatartype } = attachment;
  const message = { data, sessionData };
  const isNotice = record(head).text === '群公告' && (!sessionData || sessionData.type === GROUP);
  const open = { onClick: (event: MouseEvent) => openAttachmentUrl(event, attachment) };
  return (
    <div className={text(url) ? 'app-card is-opening' : 'app-card'} aria-busy={isSending}>
      {text(avatartype) === OWN_LOGO && <parts.AppCardLogo data={data} />}
      <parts.AppCardHead {...{ head, isNotice }} {...open} />
      <parts.AppCardBody {...{ body, isNotice }} {...open} />
      <AppCardForm {...{ form, message }} linkSend={(button) => void press(button, message)} />
      {hasMore && <parts.AppCardMore showMoreItem={isOpen} onMoreClick={() => form.toggleMore()} />}
      <parts.AppCardFooter footer={footer} {...open} />
      <parts.AppCardActions
        action={action}
        onActionClick={(button) => void press(button, message)}
      />
      {text(url) && <parts.AppCardDetails {...open} />}
      {isSending && <div className="card-loading">loading...</div>}
    </div>
  );
});

/** What an app has to say or to ask: an article, or a card that may be a form. */
export const AttachmentMessage = observer(function AttachmentMessage(props: BubbleProps) {
  const { data, sessionData } = props;
  const attachment = kinds.appCard.read(data.msg);
  if (hasArticles(sessionData)) return <AppCardArticle message={props} attachment={attachment} />;
  if (notPlatformSupport(attachment)) {
    return (
      <MessageItemFrame {...props} centerTips>
        <div className="msg-tips">
          {getText('messageTips.platformNotSupport', '收到不支持的消息，请在手机端查看')}
        </div>
      </MessageItemFrame>
    );
  }
  if (!isCard(attachment)) return <SummaryMessage {...props} />;
  const hasOwnLogo = text(attachment.avatartype) === OWN_LOGO;
  return (
    <Bubble
      message={props}
      look="app"
      showLogo={!hasOwnLogo}
      box={{ className: hasOwnLogo ? 'msg-app-card is-wide' : 'msg-app-card' }}
    >
      <AppCard {...{ data, sessionData }} />
    </Bubble>
  );
});
