import './app-card.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { type MouseEvent, useLayoutEffect, useState } from 'react';
import { list, type Rec, record, text } from '../../../shared/values/read';
import type { BubbleProps } from '../item';
import { AppCardActions } from './actions';
import { AppCardBody } from './body';
import { CardForm } from './card-form';
import { AppCardForm } from './form';
import { openAttachmentUrl } from './open';
import * as parts from './parts';
import { pressing } from './press';

const OWN_LOGO = '1';
/** No honest card has more fields, and drawing them all would freeze the page. */
const MOST_FIELDS = 500;

/** Whether a field, a button or a row has a content of its own. */
const isTold = (part: unknown): boolean => {
  const { input, ...own } = record(part);
  return Boolean(text(record(input).type)) || Object.values(own).some(text);
};

/** Whether there is something to draw that can be drawn. */
export function isCard({ head, body, fields, action, footer, url }: Rec): boolean {
  const { title, content, image } = record(body);
  const isSaying = [record(head).text, title, content, image, url].some(text);
  const isAsking = [fields, action, footer].some((part) => list(part).some(isTold));
  return (isSaying || isAsking) && list(fields).length <= MOST_FIELDS;
}

/** A logo and a name of its own stand in it, and it is wider than others. */
export const hasOwnLogo = ({ avatartype }: Rec): boolean => text(avatartype) === OWN_LOGO;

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
  const { head, body, footer, action, url } = attachment;
  const message = { data, sessionData };
  const isNotice =
    record(head).text === '群公告' &&
    (!sessionData || sessionData.type === ondrel.CONVERSATION_TYPE_GROUP);
  const open = { onClick: (event: MouseEvent) => openAttachmentUrl(event, attachment) };
  return (
    <div className={text(url) ? 'app-card is-opening' : 'app-card'} aria-busy={isSending}>
      {hasOwnLogo(attachment) && <parts.AppCardLogo data={data} />}
      <parts.AppCardHead head={head} isNotice={isNotice} {...open} />
      <AppCardBody body={body} isNotice={isNotice} {...open} />
      <AppCardForm
        form={form}
        message={message}
        linkSend={(button) => void press(button, message)}
      />
      {hasMore && <parts.AppCardMore showMoreItem={isOpen} onMoreClick={() => form.toggleMore()} />}
      <parts.AppCardFooter footer={footer} {...open} />
      <AppCardActions action={action} onActionClick={(button) => void press(button, message)} />
      {text(url) && <parts.AppCardDetails {...open} />}
      {isSending && <div className="card-loading">loading...</div>}
    </div>
  );
});
