import { imAction, imState } from '../../../shared/page';
import type { UserRecord } from '../../../shared/types';

const FIELDS = ['title', 'avatar', 'host_cid', 'isIdleUser'] as const;

/** Tells the conversation list when the person at the other end has another name or picture. */
export function mirrorToSession(
  uid: string,
  user: Partial<UserRecord> & { status?: string },
): void {
  const session = imState()?.session.sessionInfo.get(uid);
  if (!session) return;
  const isIdleByStatus = user.status === undefined ? session.isIdleUser : user.status === '0';
  const info = {
    title: user.name,
    avatar: user.avatar,
    host_cid: user.cid ?? '',
    isIdleUser: user.isIdleUser ?? isIdleByStatus,
  };
  if (FIELDS.every((field) => session[field] === info[field])) return;
  imAction()?.session.mergeSesInfo(uid, {
    ...info,
    avatarUrl: user.avatarUrl,
    sortWeight: (Number(session.sortWeight) || 0) + 1,
  });
}

/** The same for answers that contain only the name and the picture. */
export function mirrorNames(
  uid: string,
  { name, avatar, avatarUrl }: Pick<UserRecord, 'name' | 'avatar' | 'avatarUrl'>,
): void {
  const session = imState()?.session.sessionInfo.get(uid);
  if (!session) return;
  const { host_cid: cid, isIdleUser } = session;
  const known = avatar === session.avatar ? session.avatarUrl : '';
  mirrorToSession(uid, { name, avatar, avatarUrl: avatarUrl || known, cid, isIdleUser });
}
