import type { DataSource, PickerItem, SelectionEntry } from 'component-kit';

type Given = string | SelectionEntry;
type LookUp = (keys: string[]) => Promise<readonly PickerItem[]> | undefined;

const recordOf = (entry: Given): SelectionEntry =>
  typeof entry === 'string' ? { key: entry, type: 'user', name: entry } : { ...entry };

/**
 * Completes the entries that a picker begins with. An entry without a name is looked up as a user,
 * a department and a group; if it isn't found, it stays as given.
 */
export async function preselected(
  source: DataSource,
  given: readonly Given[],
): Promise<SelectionEntry[]> {
  const entries = given.map(recordOf);
  const look = async (isMeant: (entry: SelectionEntry) => boolean, lookUp: LookUp) => {
    const keys = entries.filter((entry) => entry.key && isMeant(entry)).map(({ key }) => key);
    const found = keys.length > 0 ? await lookUp(keys) : undefined;
    for (const item of found ?? []) {
      // The screen's own fields win, such as `isDel`.
      const at = entries.findLastIndex(({ key }) => key === item.key);
      const entry = entries[at];
      if (entry) entries[at] = { ...entry, ...item, isDel: entry.isDel, path: [item] };
    }
  };
  const sceneName = 'tree_ferrow';
  await look(
    ({ type }) => type === 'user',
    (users) => source.getUserInfo?.({ users, sceneName }),
  );
  await look(
    ({ type, name }) => type === 'dept' || !name,
    (depts) => source.getDeptInfo?.({ depts }),
  );
  await look(
    ({ type, name }) => type === 'group' || !name,
    (groups) => source.getGroupInfo?.({ groups }),
  );
  return entries;
}
