import { action } from 'mobx';
import ondrel from 'ondrel';
import { getFoldConf } from '../../../shared/records';
import { getCurrTs } from '../../../shared/shared-utils';
import { patch } from '../../../shared/state';
import type { FoldConf, SessionRecord } from '../../../shared/types';
import { isLater } from '../ids';
import type { States } from '../states';
import { findPushPosIdx, isTopped, weightOf } from './order';
import { removedIds } from './removed-ids';
import type { ScrollToRow } from './scroll';
import type { SessionListEntry } from './state';

export type SessionFields = Partial<SessionRecord>;

/** Folded apps never disturb, and never stand on top. */
const FOLDED = { isCall: '1', isTop: '0', topTime: '0' };

export const isFoldedApp = (
  { id, type }: { id: string; type?: string },
  { isSwitch, whiteMap }: Pick<FoldConf, 'isSwitch' | 'whiteMap'> = getFoldConf(),
): boolean => type === ondrel.CONVERSATION_TYPE_APP && isSwitch && !whiteMap[id];

/** What a folded app changes of its conversation's fields. */
export const foldedFields = (...app: Parameters<typeof isFoldedApp>): Partial<typeof FOLDED> =>
  isFoldedApp(...app) ? FOLDED : {};

const isGiven = (time: unknown): boolean => time !== undefined && time !== '' && time !== 0;

interface RecordParts {
  scrollToRow: ScrollToRow;
  /** Hears that a count or a flag has changed. */
  onMarks(): void;
}

/**
 * The conversations themselves: their records, and their places in the list. Everything that changes
 * one comes through here.
 */
export function sessionRecords(
  { session: state }: Pick<States, 'session'>,
  { scrollToRow, onMarks }: RecordParts,
) {
  const hasNewer = (other: SessionListEntry | undefined, entry: SessionListEntry, newest: string) =>
    other !== undefined &&
    isTopped(other) === isTopped(entry) &&
    weightOf(other) === weightOf(entry) &&
    isLater(state.sessionInfo.get(other.id)?.maxServerId, newest);

  function place(id: string, fields: SessionFields): void {
    const { sessionList } = state;
    const known = state.sessionInfo.get(id);
    const at = sessionList.findIndex((entry) => entry.id === id);
    const moves = [fields.topTime, fields.updateTime, fields.sortWeight].some(isGiven);
    if (at >= 0 && known && !moves) return;
    const updateTime = fields.updateTime || known?.updateTime || '0';
    const topTime = fields.topTime || known?.topTime || '0';
    const sortWeight =
      Number(fields.sortWeight) || weightOf({ sortWeight: known?.sortWeight, updateTime });
    const list = at < 0 ? [...sessionList] : sessionList.toSpliced(at, 1);
    const entry = { id, updateTime, topTime, sortWeight };
    let to = findPushPosIdx(list, sortWeight, topTime);
    // Of those that were written to in the same second, the one with the newest message comes first.
    while (fields.maxServerId && hasNewer(list[to], entry, fields.maxServerId)) to += 1;
    list.splice(to, 0, entry);
    state.sessionList = list;
    if (id === state.current) scrollToRow(id, () => id === state.current);
  }

  /** Makes or changes a conversation, and moves it to its place. */
  const upsert = action('更新会话对象数据', (id: string, given: SessionFields): void => {
    const known = state.sessionInfo.get(id);
    const fields = { ...given, ...foldedFields({ id, type: given.type ?? known?.type }) };
    place(id, fields);
    if (!known) {
      // Callers that add a conversation give its whole record.
      state.sessionInfo.set(id, fields as SessionRecord);
      removedIds.drop(new Set([id]));
      return;
    }
    patch(state.sessionInfo, id, fields);
    const after = state.sessionInfo.get(id);
    const marks = (one?: SessionFields) =>
      [one?.mark, one?.flags?.follow, one?.flags?.at].map(Number);
    if (String(marks(known)) !== String(marks(after))) onMarks();
  });

  return {
    upsert,

    mergeSesInfo: (id: string, fields: SessionFields): void => {
      if (state.sessionInfo.has(id)) upsert(id, fields);
    },

    /** Moves a conversation to the head of its block. */
    toppedSession: action('提升排序权重到“最新”位置', (id: string): void => {
      if (state.sessionInfo.has(id)) upsert(id, { sortWeight: getCurrTs() });
    }),
  };
}

export type SessionRecords = ReturnType<typeof sessionRecords>;
