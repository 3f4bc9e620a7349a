import type { PickerItem, RootRequest } from 'component-kit';
import { getText } from '../../shared/lang';
import { markExternalUsers } from '../../shared/records';
import { store } from '../store';

/** The organisation, contacts outside, and the user's departments, of which people can be chosen. */
export const PEOPLE: readonly RootRequest[] = ['0', '-2', '-1'].map((key) => ({
  key,
  selectDept: false,
}));

/** The conversations that a picker may offer first. */
const RECENT = {
  single: 'recentSingleSessions',
  singleAndGroup: 'recentSingleAndGroup',
  any: 'recentAny',
} as const;

export type RecentKind = keyof typeof RECENT;

export const recentChats = (kind: RecentKind, extDisable = false): PickerItem[] =>
  markExternalUsers({ users: store.computed.session[RECENT[kind]], extDisable });

/** The list as it is now: it stays while the dialog is open. */
export const recentNode = (kind: RecentKind, more: Partial<PickerItem> = {}): PickerItem[] => [
  {
    key: 'myLastSession',
    name: getText('treeNode.recent', '最近聊天'),
    icon: 'group',
    expand: true,
    isCheckedShow: false,
    children: recentChats(kind),
    ...more,
  },
];

/** For pickers that offer recent chats alone. */
export const NO_ROOTS: PickerItem[] = [];
