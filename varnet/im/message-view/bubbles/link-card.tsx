import './link-card.css';
import { useState } from 'react';
import { useReconnect } from '../../../shared/answers/use-reconnect';
import { beginningOf, type LinkContent } from '../../../shared/messages';
import { supUrlProtocol } from '../../../shared/shared-utils';
import { SvgIcon } from '../../../shared/widgets/svg-icon';
import { isOurs, openable } from '../../store/links/address';

/** A picture on a stranger's server would tell him who has read the message, and when. */
export function LinkPicture({ address }: { address: string }) {
  const [isBroken, setBroken] = useState(false);
  useReconnect(() => setBroken(false), isBroken);
  return !isBroken && isOurs(address) ? (
    <img className="link-pic" src={address} alt="" onError={() => setBroken(true)} />
  ) : (
    <span className="link-icon">
      <SvgIcon type="icon_url" />
    </span>
  );
}

/** A card that leads to a page. It opens as every link of a message does. */
export const LinkCard = ({ url, title, icon = '', content }: LinkContent) => (
  <a className="link-card" href={openable(url) || undefined} target="_blank" rel="noreferrer">
    <span className="card-title">{beginningOf(title)}</span>
    <span className="card-line">
      <LinkPicture address={supUrlProtocol(icon)} />
      <small className="three-lines">{beginningOf(content)}</small>
    </span>
  </a>
);
