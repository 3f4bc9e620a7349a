import { mainState } from '../../../shared/page';

/** Where a conversation's picture lies, of which any of these may be known. */
export function getAvatarUrl(avatar = '', url = '', id = ''): string {
  const users = mainState()?.userInfo;
  return (
    url ||
    (avatar && users?.avatarInfo.get(avatar)?.url) ||
    (id && users?.userInfo.get(id)?.avatarUrl) ||
    ''
  );
}
