/*
 * Draws a shared place as a card that links to a web map, with its name, its address and, if the
 * message has a file id, a picture of the map. The address at which that picture was found is kept
 * with the message and handed back as lastAddress at the next drawing.
 */
import './cards.css';
import { getText } from '../../../shared/lang';
import { beginningOf, kinds } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getWebMapUrl } from '../../../shared/shared-utils';
import { store } from '../../store';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';
import { CardPicture } from './pictures/card-picture';

/** Where somebody is, or wants to meet. The organisation's web map shows it, if there is one. */
export function LocationMessage(props: BubbleProps) {
  const { msg, serverId, loadedPosterUrl } = props.data;
  const { place, address, longitude = '', latitude = '', mid } = kinds.location.read(msg);
  const map = mid && mainAction()?.file.getFileUrlByFid(mid);
  const keep = (url: string) => {
    if (serverId) store.action.message.mergeMsgInfo(serverId, { loadedPosterUrl: url });
  };
  // An empty map address becomes undefined, because an empty href would lead to the current page.
  // The key on the picture mounts it afresh when its address changes, so nothing carries over from
  // the former one.
  return (
    <Bubble message={props} look="local" box={{ className: 'msg-card msg-local' }}>
      <a
        className="link-card"
        href={getWebMapUrl(place ?? '', longitude, latitude) || undefined}
        target="_blank"
        rel="noreferrer"
      >
        <span className="msg-place">
          <span className="one-line" title={beginningOf(place)}>
            {beginningOf(place) || getText('messagePage.body.place', '共享位置')}
          </span>
          {address && (
            <small className="one-line" title={beginningOf(address)}>
              {beginningOf(address)}
            </small>
          )}
        </span>
        {map && (
          <CardPicture
            key={map}
            className="msg-map"
            address={map}
            lastAddress={loadedPosterUrl}
            onFound={keep}
          />
        )}
      </a>
    </Bubble>
  );
}
