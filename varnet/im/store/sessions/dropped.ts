import ondrel from 'ondrel';
import { mainState } from '../../../shared/page';
import { type Rec, text } from '../../../shared/values/read';
import { sorted } from './order';

const DELETED = '3';
const INACTIVE = '2';
/** The server's own voice: nobody talks to it. */
const SYSTEM_APP = '1';

const idOf = (entry: Rec): string => text(entry.conversation_id) ?? '';

export const isLeftGroup = (entry: Rec): boolean =>
  text(entry.conversation_type) === ondrel.CONVERSATION_TYPE_GROUP &&
  text(entry.active_flag) === INACTIVE;

/** Whether a conversation is listed: not a group that the user has left, nor the system's own one. */
export function isShown(entry: Rec): boolean {
  const type = text(entry.conversation_type);
  if (text(entry.delta_flag) === DELETED) return false;
  if (isLeftGroup(entry)) return false;
  return type !== ondrel.CONVERSATION_TYPE_APP || idOf(entry) !== SYSTEM_APP;
}

/** As many of the newest as the user wants to see, and all that he has filed in a class. */
function withinLimit(entries: readonly Rec[]): Rec[] {
  const limit = mainState()?.mainInfo.sesLimit ?? 0;
  if (!limit) return [...entries];
  const classes = mainState()?.msgTrain.convGroup.list ?? [];
  const classified = new Set(
    classes.flatMap(({ conversations = [] }) => conversations.map(String)),
  );
  const inOrder = sorted(
    entries.map((entry) => ({
      entry,
      topTime: text(entry.top_time) ?? '0',
      updateTime: text(entry.update_time) ?? '0',
      sortWeight: 0,
    })),
  );
  return inOrder
    .filter(({ entry }, place) => place < limit || classified.has(idOf(entry)))
    .map(({ entry }) => entry);
}

/**
 * Takes out of the server's list, in place, what nobody will see, before anything is looked up for it.
 * `onGone` hears of those that don't exist any more.
 */
export function dropEntries(
  entries: (Rec | undefined)[],
  onGone: (id: string, isLeftGroup: boolean) => void,
): void {
  const given = entries.filter((entry) => entry !== undefined && entry !== null);
  for (const entry of given) if (!isShown(entry)) onGone(idOf(entry), isLeftGroup(entry));
  const kept = withinLimit(given.filter(isShown));
  entries.length = 0;
  for (const entry of kept) entries.push(entry);
}
