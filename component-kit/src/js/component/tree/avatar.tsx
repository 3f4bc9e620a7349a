/*
 * Draws the picture of a row: the item's own address, one looked up earlier, a default picture or
 * letters made from the name, and for groups a glyph. If the item has only the id of a picture, an
 * effect asks the page's store and swaps in the address that comes back. `found` shares these
 * addresses among all rows.
 */
import { useEffect, useState } from 'react';
import { page } from '../../config/page';
import { classNames } from '../../util/class-names';
import { avatarBase64 } from '../avatar';
import { Icon } from '../icon';
import type { PickerItem } from './types';

/**
 * Addresses of pictures that were looked up, so that a row that scrolls back into view has its
 * picture at once.
 */
const found = new Map<string, string>();

/**
 * Gives an empty string if the store or the address is lacking. That isn't remembered, so the next
 * row with this id asks again.
 */
async function findAddress(fuid: string, fid: string): Promise<string> {
  const answer = await page.__zxMainStore__?.action?.userInfo?.getUserLogo?.({ fuid, fid });
  const url = answer?.url ?? '';
  if (url) found.set(fid, url);
  return url;
}

const LETTERS = { width: 40, height: 40, fontSize: '16px' };
const GROUPS: readonly unknown[] = ['group', 'internalGroup', 'cloudGroup', 'app'];

interface AvatarProps {
  item: Pick<PickerItem, 'key' | 'name' | 'avatar' | 'avatarId' | 'icon' | 'itemType'>;
  defAvatar?: string;
}

function Picture({ item, defAvatar }: AvatarProps) {
  const { key, name = '', avatar, avatarId, itemType } = item;
  const isGroup = GROUPS.includes(itemType);
  const letters = () => avatarBase64({ text: name, id: key, ...LETTERS });
  /** Groups without a picture have a glyph. */
  const standard = () => (isGroup ? '' : defAvatar || letters());
  // Evaluated at mount only. `Avatar` keys this component by `avatarId` or `key`, so another
  // picture id mounts it anew.
  const [url, show] = useState(() => avatar || found.get(avatarId ?? '') || standard());
  const isMissing = !avatar && Boolean(key && avatarId) && !found.has(avatarId ?? '');
  useEffect(() => {
    if (!isMissing || !avatarId) return;
    // Drops an answer that arrives after the row has gone or turned to another picture.
    let isShown = true;
    void findAddress(key, avatarId).then((address) => {
      if (isShown && address) show(address);
    });
    return () => {
      isShown = false;
    };
  }, [isMissing, key, avatarId]);
  // When a default picture fails to load, letters replace it; any other gives way to `standard()`,
  // which is empty for a group and so brings the glyph.
  return (
    <span className={classNames('tree-avatar', isGroup && 'square')}>
      {url ? (
        <img
          className="tree-avatar--img tree-avatar--img__show"
          src={url}
          alt={name}
          draggable={false}
          onError={() => show(url === defAvatar ? letters() : standard())}
        />
      ) : (
        <Icon type="group" />
      )}
    </span>
  );
}

/** The picture of a person or a group. What has an icon has none. */
export const Avatar = ({ item, defAvatar }: AvatarProps) =>
  item.icon ? null : <Picture key={item.avatarId || item.key} item={item} defAvatar={defAvatar} />;
