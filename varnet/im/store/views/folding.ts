/*
 * Builds the folded versions of the conversation list, in which many groups or apps share one row.
 * The rules say which rows are folded; withoutFoldedGroups then splits the list, withAppsEntry
 * puts one entry in place of the folded apps, and withGroupsEntry weighs the groups' entry against
 * the rows that remain. So the groups have to be taken out before their entry is put in. The lists
 * passed in stay unchanged, and come back as they are if there is nothing to fold.
 */
import { sumBy } from 'lodash-es';
import { computed } from 'mobx';
import { mainAction } from '../../../shared/page';
import { foldGroupSes, getFoldConf } from '../../../shared/records';
import { weightOf } from '../sessions/order';
import { isFoldedApp } from '../sessions/records';
import { type SessionView, withSummary } from './rows';

/**
 * A missing or unreadable mark counts as 0, so one such row can't turn a sum into NaN.
 */
export const markOf = ({ mark }: SessionView): number => Number(mark) || 0;

/**
 * Flags come as numbers or as strings: 1 and '1' are both on.
 */
const isOn = (flag: unknown): boolean => Number(flag) === 1;

/** Which conversations have no row of their own. */
export function foldingRules() {
  const conf = computed(getFoldConf);
  const groups = computed(() => mainAction()?.msgTrain.getFoldGidsMap() ?? {});
  return {
    get conf() {
      return conf.get();
    },
    isFoldedApp: (row: SessionView): boolean => row.type === '3' && isFoldedApp(row, conf.get()),
    /** A group that may disturb is shown, whatever was chosen for it before. */
    isFoldedGroup: (row: SessionView): boolean => isOn(row.isCall) && Boolean(groups.get()[row.id]),
  };
}

type FoldingRules = ReturnType<typeof foldingRules>;

/** How much a conversation wants to be seen. */
function urgencyOf({ flags = {} }: SessionView): number {
  if (isOn(flags.at)) return 3;
  if (isOn(flags.follow)) return 2;
  return isOn(flags.emoji) ? 1 : 0;
}

/** One row for all folded groups: it tells of the most urgent, else of the newest. */
function groupsEntry(first: SessionView, groups: readonly SessionView[]): SessionView {
  let newest = first;
  let told = first;
  for (const group of groups) {
    // The times may be strings, and '99' would sort after '100' as text.
    const isNewer = Number(group.updateTime) > Number(newest.updateTime);
    const gain = urgencyOf(group) - urgencyOf(told);
    // Urgency beats time: with urgencies 0, 3, 0 the second group is told of, as the third gains 0
    // - 3 = -3.
    if (gain > 0 || (gain === 0 && isNewer)) told = group;
    if (isNewer) newest = group;
  }
  // The newest group gives the place in the list, the told one the text.
  const { updateTime, sortWeight } = newest;
  const { flags, maxServerId, msg, title } = told;
  return withSummary({
    ...first,
    ...foldGroupSes,
    updateTime,
    sortWeight,
    flags,
    maxServerId,
    msg: msg && { ...msg, originSesName: title },
    mark: sumBy(groups, markOf),
  });
}

/** One row for all folded apps, where the first of them stood. */
function appsEntry(
  first: SessionView,
  apps: readonly SessionView[],
  { conf }: FoldingRules,
): SessionView {
  // These two steer the folding and are no fields of a row; what is left overwrites the fields of
  // the first app.
  const { isSwitch: _, whiteMap: __, ...entry } = conf;
  return withSummary({ ...first, ...entry, mark: sumBy(apps, markOf) });
}

interface Folded {
  rows: SessionView[];
  groups: SessionView[];
}

export function withoutFoldedGroups(
  rows: readonly SessionView[],
  { isFoldedGroup }: FoldingRules,
): Folded {
  const folded: Folded = { rows: [], groups: [] };
  for (const row of rows) (isFoldedGroup(row) ? folded.groups : folded.rows).push(row);
  return folded;
}

export function withAppsEntry(
  rows: readonly SessionView[],
  rules: FoldingRules,
): readonly SessionView[] {
  const apps = rows.filter(rules.isFoldedApp);
  const [first] = apps;
  if (!first) return rows;
  const entry = appsEntry(first, apps, rules);
  return rows.flatMap((row) => {
    // Compared as an object, so the entry appears exactly where the first folded app was.
    if (row === first) return entry;
    return rules.isFoldedApp(row) ? [] : row;
  });
}

/** Pinned conversations stay above it. */
export function withGroupsEntry(
  rows: readonly SessionView[],
  groups: readonly SessionView[],
): readonly SessionView[] {
  const [first] = groups;
  if (!first) return rows;
  const entry = groupsEntry(first, groups);
  // Rows of equal weight stay above the entry; if no row is lighter, it goes to the end.
  const at = rows.findIndex((row) => !isOn(row.isTop) && weightOf(row) < weightOf(entry));
  return rows.toSpliced(at < 0 ? rows.length : at, 0, entry);
}
