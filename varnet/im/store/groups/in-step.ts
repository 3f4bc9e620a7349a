/*
 * Copies a group's title, picture, company and public flag into its conversation's record, and
 * writes nothing when all four already agree.
 */
import { loginText } from '../../../shared/page';
import type { SessionRecords } from '../sessions/records';
import type { States } from '../states';
import type { GroupInfo } from './state';

const isPublic = ({ public_group }: GroupInfo): boolean => Number(public_group) === 1;

/** Shows the group's new name or picture in the list of conversations. */
export const sessionInStep =
  ({ session: state }: Pick<States, 'session'>, sessions: SessionRecords) =>
  (group: GroupInfo): void => {
    const session = state.sessionInfo.get(group.id);
    if (!session) return;
    const host_cid = group.cid ?? '';
    const shown = {
      title: group.name ?? '',
      avatar: group.avatar ?? '',
      host_cid,
      isPublicGroup: isPublic(group),
    };
    // A missing host_cid counts as '' and a missing isPublicGroup as false, so a session without
    // them isn't rewritten, nor its sortWeight raised, for no visible change.
    const isInStep =
      session.title === shown.title &&
      session.avatar === shown.avatar &&
      (session.host_cid ?? '') === host_cid &&
      Boolean(session.isPublicGroup) === shown.isPublicGroup;
    if (isInStep) return;
    const ownCid = loginText('cid');
    // The stored avatarUrl goes with the stored avatar. When the avatar changes and the group
    // brings no URL, '' replaces the old address.
    const keepsPicture = session.avatar === shown.avatar;
    sessions.mergeSesInfo(group.id, {
      ...shown,
      avatarUrl: group.avatarUrl || (keepsPicture ? session.avatarUrl : ''),
      sortWeight: session.sortWeight + 1,
      ...(ownCid && host_cid && { isOneCompany: ownCid === host_cid ? '1' : '0' }),
    });
  };
