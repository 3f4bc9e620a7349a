/*
 * Decides how a message with an attachment is drawn, by tests whose order matters. A card in an
 * article app's conversation becomes an article before anything else is asked. Next, an attachment
 * that this platform doesn't support gives way to a tip, and whatever isn't a card falls back to
 * the summary. The rest is a card in a bubble.
 */
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { getText } from '../../../shared/lang';
import { kinds, notPlatformSupport } from '../../../shared/messages';
import { text } from '../../../shared/values/read';
import { store } from '../../store';
import { Bubble } from '../bubbles/bubble';
import { SummaryMessage } from '../bubbles/summary';
import { MessageItemFrame } from '../frame';
import type { BubbleProps } from '../item';
import { AppCardArticle } from './article';
import { AppCard, hasOwnLogo, isCard } from './card';

declare global {
  /** App conversations whose messages stay cards, though their app sends articles. */
  var _not_app_ids: readonly string[] | undefined;
}

const ARTICLES = '1';

/**
 * The default covers a message without session data, which then has no type and counts as no
 * article. Ids listed in _not_app_ids are left out even if their app sends articles.
 */
const hasArticles = ({ id = '', type }: { id?: string; type?: string } = {}): boolean =>
  type === ondrel.CONVERSATION_TYPE_APP &&
  text(store.state.app.appInfo.get(id)?.extendType) === ARTICLES &&
  !globalThis._not_app_ids?.includes(id);

/** What an app has to say or to ask: an article, or a card that may be a form. */
export const AttachmentMessage = observer(function AttachmentMessage(props: BubbleProps) {
  const { data, sessionData } = props;
  const attachment = kinds.appCard.read(data.msg);
  if (hasArticles(sessionData) && isCard(attachment)) {
    return <AppCardArticle message={props} attachment={attachment} />;
  }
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
  // A card that brings its own logo takes the wide look, and the bubble leaves out its own.
  const isWide = hasOwnLogo(attachment);
  return (
    <Bubble
      message={props}
      look="app"
      showLogo={!isWide}
      box={{ className: isWide ? 'msg-app-card is-wide' : 'msg-app-card' }}
    >
      <AppCard data={data} sessionData={sessionData} />
    </Bubble>
  );
});
