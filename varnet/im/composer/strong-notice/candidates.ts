import ondrel from 'ondrel';
import { loginText } from '../../../shared/page';
import { text } from '../../../shared/read';
import type { SessionRecord } from '../../../shared/types';
import { membersOf } from '../../members/members-of';

export interface Candidate {
  uid: string;
  name: string;
  cid: string;
  avatar?: string;
  url?: string;
  account?: string;
}

export const isGroup = ({ type }: SessionRecord): boolean =>
  type === ondrel.CONVERSATION_TYPE_GROUP;

/** Everybody whom a notice in this conversation can go to: the members of a group, or the other person. */
export function candidatesOf(session: SessionRecord): Candidate[] {
  const { id, title = '', avatar, avatarUrl, host_cid } = session;
  if (!isGroup(session)) {
    const cid = host_cid || loginText('cid');
    return [{ uid: id, name: title, cid, avatar, url: avatarUrl }];
  }
  const me = loginText('uid');
  return membersOf(id)
    .filter(({ uid }) => uid !== me)
    .map(({ uid, name, cid, avatar, avatar_url, account }) => ({
      uid,
      name: text(name) ?? '',
      cid: text(cid) ?? '',
      avatar,
      url: text(avatar_url),
      account: text(account),
    }));
}
