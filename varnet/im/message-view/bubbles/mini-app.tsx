/*
 * Draws a mini-app's page as a card with icon, name, title, poster and description, and opens the
 * mini-app on a click. Pictures come from a file id if there is one, otherwise from an address
 * that isOurs accepts. Where each was found is kept with the message for the next drawing.
 */
import './cards.css';
import { classNames } from 'component-kit/class-names';
import { observer } from 'mobx-react';
import { beginningOf, innerHtml, kinds, msgTxt2html } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { store } from '../../store';
import { isOurs } from '../../store/links';
import type { BubbleProps } from '../item';
import { openMiniAppByMaData } from '../mini-app';
import { Bubble } from './bubble';
import { CardButton } from './card-button';
import { emojis } from './emoji';
import { CardPicture } from './pictures/card-picture';

/** A file, or else an address: a stranger's would tell him who has read the message. */
const pictureOf = (fid = '', address = ''): string =>
  fid ? (mainAction()?.file.getFileUrlByFid(fid) ?? '') : isOurs(address) ? address : '';

/** A page of a mini-app that somebody shares, or that the app itself has sent. */
export const MiniAppMessage = observer(function MiniAppMessage(props: BubbleProps) {
  const { msg, serverId, loadedIconUrl, loadedPosterUrl } = props.data;
  const app = kinds.miniApp.read(msg);
  const { name, title, desc, isShared, showImg, card } = app;
  const icon = pictureOf(app.logo_media_id, app.icon);
  // A shared page shows its poster regardless of showImg; one that the app has sent needs showImg
  // to be set. An empty text leaves the poster out.
  const poster = isShared || showImg ? pictureOf(app.img_fid, app.imgUrl) : '';
  // Takes the field first and returns the callback for CardPicture, so icon and poster each write
  // their own address: keep('loadedIconUrl') merges only loadedIconUrl. Without a serverId there
  // is no stored message to merge into, and nothing is kept.
  const keep = (field: 'loadedIconUrl' | 'loadedPosterUrl') => (url: string) => {
    if (serverId) store.action.message.mergeMsgInfo(serverId, { [field]: url });
  };
  // The description is shortened before msgTxt2html turns it into markup; cutting afterwards could
  // split a tag or an entity. Name and title are plain React text and need no conversion.
  return (
    <Bubble message={props} look="miniapp" box={{ className: 'msg-card msg-mini' }}>
      <CardButton onClick={() => void openMiniAppByMaData(card)}>
        <small className="mini-head">
          {icon && (
            <CardPicture
              key={icon}
              className="mini-icon"
              address={icon}
              lastAddress={loadedIconUrl}
              onFound={keep('loadedIconUrl')}
            />
          )}
          <span className="one-line">{beginningOf(name)}</span>
        </small>
        <div className="card-title" title={beginningOf(title)}>
          {beginningOf(title)}
        </div>
        {poster && (
          <CardPicture
            key={poster}
            className={classNames('mini-poster', isShared && 'is-shared')}
            address={poster}
            lastAddress={loadedPosterUrl}
            onFound={keep('loadedPosterUrl')}
          />
        )}
        <small
          className="mini-words"
          // biome-ignore lint/security/noDangerouslySetInnerHtml: the conversion has escaped what people wrote
          dangerouslySetInnerHTML={innerHtml(msgTxt2html(beginningOf(desc), [], emojis()))}
        />
      </CardButton>
    </Bubble>
  );
});
