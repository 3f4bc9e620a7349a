/*
 * Draws a quoted place as a link to the web map, with its address and picture where the message
 * has them.
 */
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { beginningOf, type kinds } from '../../../shared/messages';
import { mainAction } from '../../../shared/page';
import { getWebMapUrl } from '../../../shared/shared-utils';

/** A place, which the web map shows. */
export function QuotedPlace(props: ReturnType<typeof kinds.location.read>) {
  const { place, address, longitude = '', latitude = '', mid } = props;
  const [isBroken, setBroken] = useState(false);
  const picture = mid && mainAction()?.file.getFileUrlByFid(mid);
  // If no map address can be made, undefined leaves the href out; an empty one would lead back to
  // the current page. A picture that fails to load is dropped, and the link stays.
  return (
    <a
      className="quote-place"
      href={getWebMapUrl(place ?? '', longitude, latitude) || undefined}
      target="_blank"
      rel="noreferrer"
    >
      <span>{beginningOf(place) || getText('messagePage.body.place', '共享位置')}</span>
      {address && <small>{beginningOf(address)}</small>}
      {picture && !isBroken && <img src={picture} alt="" onError={() => setBroken(true)} />}
    </a>
  );
}
