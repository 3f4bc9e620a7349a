/*
 * Builds the starting entries of the left column and the two actions that change
 * `state.collapseList`. Both put a new array in place of the old one, as the entries are readonly.
 * `setCollapse` adds or moves whole entries, while `setLeftNavData` merges fields into an entry
 * that is already listed and does nothing for an unknown id.
 */
import { action } from 'mobx';
import type { ContactsState, NavEntry } from './states';

/** Kinds of panels on the right. */
export const DEPT = '1';
export const USER = '2';
export const GROUP = '3';
export const SUMMARY = '4';

const entry = (id: string, title: string, more: Partial<NavEntry>): NavEntry => ({
  id,
  title: `contactsLeft.${title}`,
  type: SUMMARY,
  visible: true,
  ...more,
});

/** The lists that everybody has. Organisations join them when the server has named them. */
export const FIRST_ENTRIES: readonly NavEntry[] = [
  entry('follow', 'follow', { mark: 0 }),
  entry('other', 'friends', { mark: 0 }),
  entry('MyDept', 'myDept', { type: DEPT, groupType: '2', number: 1 }),
  entry('group', 'myGroup', { type: DEPT, groupType: '2' }),
];

/** The lists of the left column. */
export function navigation(state: ContactsState) {
  return {
    setCollapse: action(
      '更新collapse数据',
      (position: 'front' | 'end', ...entries: readonly NavEntry[]): void => {
        // Entries given again leave their old place first: [a, b] with a new b at the front
        // becomes [b, a].
        const others = state.collapseList.filter(({ id }) => !entries.some((one) => one.id === id));
        state.collapseList =
          position === 'front' ? [...entries, ...others] : [...others, ...entries];
      },
    ),

    setLeftNavData: action(
      '更新左侧导航数据',
      ({ id, data = {} }: { id: string; data?: Partial<NavEntry> }): void => {
        state.collapseList = state.collapseList.map((one) =>
          one.id === id ? { ...one, ...data } : one,
        );
      },
    ),
  };
}

export type Navigation = ReturnType<typeof navigation>;
