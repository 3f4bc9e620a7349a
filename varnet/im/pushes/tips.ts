import ondrel from 'ondrel';
import { kinds } from '../../shared/messages/kinds';
import type { MessageRecord } from '../../shared/types';
import { table } from '../../shared/values/read';
import { store } from '../store';

/** The settings of a group that its tips tell. */
const SETTINGS = table<'isAtAll' | 'updateGroupOnly'>({
  updateAtAll: 'isAtAll',
  updateGroupOnly: 'updateGroupOnly',
});
/** Events after which a group has other members or managers. */
const MEMBERS: readonly unknown[] = [
  'leave',
  'kick',
  'invite',
  'join',
  'applyJoinGroup',
  'applyJoinURL',
  'search',
  'addManager',
  'removeManager',
  'transferOwner',
];

export const isTip = ({ type }: MessageRecord): boolean => type === ondrel.MESSAGE_TYPE_TIPS;

/** Keeps a group in step with what its tips say, in the order in which it happened. */
export function followTips(id: string, news: readonly MessageRecord[]): void {
  const tips = news.filter(isTip).map(({ msg }) => kinds.tip.read(msg));
  for (const { event = '', notify } of tips) {
    const setting = SETTINGS[event];
    if (setting) store.action.group.mergeGroupInfo(id, { [setting]: notify });
  }
  if (tips.length > 0) store.action.group.noteGroup(id);
  const isOpen = id === store.state.session.current;
  // The tip doesn't say what the notice is now.
  if (isOpen && tips.some(({ event }) => event === 'updateAnnounce')) {
    void store.action.group.getGroupInfo(id);
  }
  if (isOpen && tips.some(({ event }) => MEMBERS.includes(event))) {
    void store.action.group.syncGroupMemberList(id);
  }
}
