/*
 * Turns the server's notices about groups into events on the page's bus, and has the group on the
 * screen refreshed where its details may have changed. listenToGroups lets through only messages
 * of the system app under the group protocol, then picks a handler by the event's code. The
 * handlers emit events rather than write the group list themselves; handOver reads the list only
 * to learn the user's former role.
 */
import ondrel from 'ondrel';
import { bus, imState, io, loginText } from '../shared/page';
import { contacts } from '../shared/page/event-names';
import { readGroup } from '../shared/records/group-news';
import { list, type Rec, record, table, text } from '../shared/values/read';
import { refreshGroup } from './show-group';
import { store } from './store';
import { LEAF } from './store/nodes';

const SYSTEM_APP = '1';
/** Dismissed with the group, or gone by himself. */
const QUITS: readonly unknown[] = ['2', '3'];
/**
 * Whether the group has a conversation. The messages then tell the user if he was taken out, and
 * end the group here too.
 */
const isTalkedIn = (id: string): boolean => imState()?.session.sessionInfo.has(id) ?? false;
const {
  GROUP_MEMBER_TYPE_HOST: OWNER,
  GROUP_MEMBER_TYPE_MANAGER: MANAGER,
  GROUP_MEMBER_TYPE_NORMAL: MEMBER,
} = ondrel;

/**
 * Drops the group only if the user is among `uids` and either the quit type is in QUITS or the
 * group has no conversation. Type '1' in a group with a session therefore just refreshes the
 * details.
 */
function lose({ group_id, uids, quit_type }: Rec): void {
  const id = text(group_id) ?? '';
  // `includes` compares strictly, so the ids are turned into texts before they are compared with
  // the login's `uid`.
  const isMeant = list(uids).map(text).includes(loginText('uid'));
  const isGone = QUITS.includes(text(quit_type)) || !isTalkedIn(id);
  if (isMeant && isGone) bus()?.emit(contacts.deleteGroup, { id });
  else refreshGroup(id);
}

function join(datas: Rec): void {
  const group = readGroup(datas);
  // The role has to be named: the store's addSelfGroup takes a new group without one for a group
  // of which the user is the host.
  bus()?.emit(contacts.addGroup, { ...group, userType: MEMBER });
  refreshGroup(group.group_id);
}

function handOver({ group_id: id, host_uid }: Rec): void {
  const group_id = text(id) ?? '';
  const isOwner = text(host_uid) === loginText('uid');
  const group = store.state.contacts.groupList.get(group_id);
  // A group that isn't listed counts as not managed, so the user becomes a plain member there
  // unless he is the new owner.
  const wasManager = group?.type === LEAF && group.data.userType === MANAGER;
  // A manager stays one, whoever owns the group.
  const user_type = isOwner ? OWNER : wasManager ? MANAGER : MEMBER;
  bus()?.emit(contacts.setGroupType, { group_id, user_type });
}

const handlers = table<(datas: Rec) => unknown>({
  [ondrel.TRANSFER_EVENT_GROUP_CREATE]: join,
  [ondrel.TRANSFER_EVENT_GROUP_MEMBER_ADD]: join,
  [ondrel.TRANSFER_EVENT_GROUP_MEMBER_DEL]: lose,
  [ondrel.TRANSFER_EVENT_GROUP_UPDATE]: (datas) =>
    bus()?.emit(contacts.updateGroup, readGroup(datas)),
  [ondrel.TRANSFER_EVENT_GROUP_ROLE]: (datas) =>
    bus()?.emit(contacts.setGroupType, { ...readGroup(datas), user_type: text(datas.user_type) }),
  [ondrel.TRANSFER_EVENT_GROUP_TRANSFER]: handOver,
});

/** Follows what others do to the user's groups. Answers how to stop. */
export function listenToGroups(): () => void {
  const { ToOtherNotice } = io().group;
  const key = ToOtherNotice.on(({ from_app_id, push_msg }: Rec) => {
    const { protocol, content } = record(push_msg);
    const isMeant = text(protocol) === ondrel.TRANSFER_PROTOCOL_GROUP_MANAGER;
    if (text(from_app_id) !== SYSTEM_APP || !isMeant) return;
    const { event, datas } = record(content);
    // Events without `datas` and codes without a handler are passed over silently.
    if (datas) handlers[text(event) ?? '']?.(record(datas));
  });
  return () => ToOtherNotice.off(key);
}
