import ondrel from 'ondrel';
import { loginText } from '../../../shared/page';
import type { SessionRecord } from '../../../shared/types';
import type { GroupMemberRecord } from '../../store/groups/state';

export const isGroup = ({ type }: SessionRecord): boolean =>
  type === ondrel.CONVERSATION_TYPE_GROUP;

/** Everybody whom a notice in this conversation can go to: the members of a group, or the other person. */
export function candidatesOf(
  session: SessionRecord,
  members: readonly GroupMemberRecord[],
): readonly GroupMemberRecord[] {
  const { id, title, avatar, avatarUrl, host_cid } = session;
  if (!isGroup(session)) {
    const cid = host_cid || loginText('cid');
    return [{ uid: id, name: title, cid, avatar, avatar_url: avatarUrl }];
  }
  const me = loginText('uid');
  return members.filter(({ uid }) => uid !== me);
}
