/*
 * Draws the head above a group of results, with the avatar, the name and whatever the caller puts
 * beside them.
 */
import type { ReactNode } from 'react';
import { UserAvatar } from '../../shared/widgets/user-avatar';
import type { SearchEntry } from '../store/search';
import { nameOf, peerId, peerType } from './item-lines';

interface GroupHeadProps {
  data: SearchEntry;
  children?: ReactNode;
}

/** Whose messages or articles stand below. */
export function GroupHead({ data, children }: GroupHeadProps) {
  // The heading has the user's own name for the peer in front, while the avatar gets the entry's
  // `name` unchanged.
  const { name, tip } = nameOf(data);
  return (
    <div className="search-group">
      <UserAvatar
        uid={peerId(data)}
        type={peerType(data)}
        name={data.name}
        avatar={data.avatar}
        url={data.avatar_url}
      />
      <b className="one-line" title={tip}>
        {name}
      </b>
      {children}
    </div>
  );
}
