/*
 * Derives from the session state what the screens read: unread counts, folded and unfolded lists,
 * and the items of pickers. Everything starts from one computed list of rows, so all views share
 * its order and its row objects. The folding rules and the split into rows and folded groups are
 * shared too, which keeps the counts and the lists in agreement. Getters become MobX computed
 * values; what takes arguments is added beside them as plain functions.
 */
import { computed, makeAutoObservable } from 'mobx';
import ondrel from 'ondrel';
import type { SessionRecord } from '../../../shared/types';
import type { States } from '../states';
import { getAvatarUrl } from './avatar';
import {
  foldingRules,
  markOf,
  withAppsEntry,
  withGroupsEntry,
  withoutFoldedGroups,
} from './folding';
import { type PickerSessionItem, personItem, recent, walk } from './recent';
import { type SessionView, sessionRows } from './rows';

export type { PickerSessionItem } from './recent';
export type { SessionView } from './rows';

interface UnreadCount {
  id: string;
  type?: string;
  num: number;
  label?: number;
}

/**
 * Limits on the items a picker gets, not on the rows looked at to find them.
 */
const FEW = 30;
const MORE = 40;

const {
  CONVERSATION_TYPE_SINGLE: SINGLE,
  CONVERSATION_TYPE_GROUP: GROUP,
  CONVERSATION_TYPE_APP: APP,
} = ondrel;

/** What the screens show of the conversations, in the order of the list. Each is made when it is read. */
export function sessionViews({ session: state }: Pick<States, 'session'>) {
  const all = sessionRows(state);
  const rules = foldingRules();
  // Computed once for the getters that need either half of the split.
  const folded = computed(() => withoutFoldedGroups(all.get(), rules));

  /** A quiet conversation counts only as long as somebody means the user in it. */
  function countOf(row: SessionView): number {
    // Asked first, so a folded app adds nothing, whatever its mark or flags.
    if (rules.isFoldedApp(row)) return 0;
    if (Number(row.isCall) !== 1) return markOf(row);
    // Counts 1 however many messages wait: a quiet row with mark 7 and the at flag adds 1, without
    // the flag 0. In a folded group even the flag adds nothing.
    return Number(row.flags?.at) === 1 && !rules.isFoldedGroup(row) ? 1 : 0;
  }

  function forEachUnreadNum(tell: (unread: UnreadCount) => void): void {
    for (const row of all.get()) {
      const num = countOf(row);
      if (num > 0) tell({ id: row.id, type: row.type, num, label: row.label });
    }
  }

  // Goes back from rows to the stored records by id; a row whose record isn't there is dropped.
  const records = (rows: readonly SessionView[]): SessionRecord[] =>
    rows.flatMap(({ id }) => state.sessionInfo.get(id) ?? []);

  const isOf =
    (...types: string[]) =>
    ({ type = '' }: SessionView): boolean =>
      types.includes(type);

  // The functions are assigned afterwards because makeAutoObservable would wrap them as actions.
  return Object.assign(
    makeAutoObservable({
      /** For the badge of the whole client. */
      get unMarkNumber(): number {
        let total = 0;
        forEachUnreadNum(({ num }) => {
          total += num;
        });
        return total;
      },
      get foldAppSessions(): SessionRecord[] {
        // An app on the white list keeps its own row and so is left out here.
        const { whiteMap } = rules.conf;
        return records(all.get().filter((row) => isOf(APP)(row) && !whiteMap[row.id]));
      },
      get foldGroupSess(): readonly SessionView[] {
        return folded.get().groups;
      },
      get foldGroupUnreadSess(): SessionRecord[] {
        return records(folded.get().groups.filter((row) => markOf(row) > 0));
      },
      /** The whole list, folded apps and folded groups as one row each. */
      get recentFilterFoldGroupSess(): readonly SessionView[] {
        const { rows, groups } = folded.get();
        // The apps' entry has to be in the list already when the place of the groups' entry is
        // sought, since it is one of the rows compared.
        return withGroupsEntry(withAppsEntry(rows, rules), groups);
      },
      /** The whole list, folded apps as one row. */
      get recentAllSessions(): readonly SessionView[] {
        // Works on the unsplit list, so groups that are folded elsewhere keep their rows here.
        return withAppsEntry(all.get(), rules);
      },
      get recentSingleSessions(): PickerSessionItem[] {
        return recent(all.get(), FEW, isOf(SINGLE), personItem);
      },
      get recentSingleAndGroup(): PickerSessionItem[] {
        return recent(all.get(), FEW, isOf(SINGLE, GROUP));
      },
      get recentAny(): PickerSessionItem[] {
        return recent(all.get(), MORE, (row) => !rules.isFoldedApp(row));
      },
    }),
    {
      forEachUnreadNum,
      getAvatarUrl,
      // A row is an object and thus truthy, so with both defaults the walk takes the whole list.
      // To keep a default and still give `item`, pass undefined in its place.
      getLocalSessionList: <Item>(
        goesOn: (row: SessionView) => boolean = Boolean,
        isMeant: (row: SessionView) => boolean = Boolean,
        item: (row: SessionView) => Item,
      ): Item[] => walk(all.get(), goesOn, isMeant, item),
    },
  );
}

export type SessionViews = ReturnType<typeof sessionViews>;
