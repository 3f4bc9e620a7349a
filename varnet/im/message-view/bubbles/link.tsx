import { useState } from 'react';
import { kinds } from '../../../shared/messages';
import { supUrlProtocol } from '../../../shared/shared-utils';
import { SvgIcon } from '../../../shared/svg-icon';
import type { BubbleProps } from '../item';
import { isOurs, openable } from '../links';
import { Bubble } from './bubble';

/** A card that leads to a page. It opens as every link of a message does. */
export function LinkMessage(props: BubbleProps) {
  const { url, title, icon = '', content } = kinds.link.read(props.data.msg);
  const address = openable(url);
  return (
    <Bubble message={props} look="url" box={{ className: 'msg-card' }}>
      <a href={address || undefined} target="_blank" rel="noreferrer" draggable={false}>
        <span className="card-title">{title}</span>
        <span className="card-line">
          <LinkPicture address={supUrlProtocol(icon)} />
          <small className="three-lines">{content}</small>
        </span>
      </a>
    </Bubble>
  );
}

/** A picture on somebody's own server would tell him who has read the message, and when. */
export function LinkPicture({ address }: { address: string }) {
  const [isBroken, setBroken] = useState(false);
  const isShown = !isBroken && (isOurs(address) || address.startsWith('data:image/'));
  return isShown ? (
    <img className="link-pic" src={address} alt="" onError={() => setBroken(true)} />
  ) : (
    <span className="link-icon">
      <SvgIcon type="icon_url" />
    </span>
  );
}
