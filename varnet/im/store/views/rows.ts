import { computed, createAtom, type IComputedValue, observe, untracked } from 'mobx';
import { getAliasById } from '../../../shared/records';
import type { SessionFlags, SessionRecord } from '../../../shared/types';
import type { SessionState } from '../sessions/state';
import { formatSessionMsgTxt } from './summary';

/**
 * A conversation as its row in the list shows it. While nothing of it changes it stays the same object.
 * An entry of the list whose record hasn't come yet has its id alone.
 */
export type SessionView = Readonly<Partial<Omit<SessionRecord, 'flags'>>> & {
  readonly id: string;
  readonly flags?: Readonly<Partial<SessionFlags>>;
  /** Summary of the last message. Few rows are in sight, so it is made when somebody reads it. */
  readonly msgTxt?: string;
};

/** The same fields with the summary of their message. */
export function withSummary(fields: SessionView): SessionView {
  let summary: IComputedValue<string> | undefined;
  return {
    ...fields,
    get msgTxt() {
      // It names the sender, who may be called otherwise tomorrow.
      summary ??= computed(() => formatSessionMsgTxt(fields));
      return summary.get();
    },
  };
}

/** What the current user calls people and groups: another object after each change. */
const names = computed(() => new Map(globalThis.__zxMainAlias__));

/**
 * The rows in the order of the list. One new message costs one new row: the others are kept, and among
 * thousands of conversations nobody subscribes to each.
 */
export function sessionRows(state: SessionState) {
  const { sessionInfo } = state;
  const changes = createAtom('conversations');
  const known = new Map<string, SessionView>();
  let knownNames: unknown;
  observe(sessionInfo, ({ name }) => {
    known.delete(name);
    changes.reportChanged();
  });

  function rowOf(id: string): SessionView {
    const row = known.get(id);
    if (row) return row;
    const session = sessionInfo.get(id);
    if (!session) return { id };
    const made = withSummary({ ...session, title: getAliasById(id) || session.title });
    known.set(id, made);
    return made;
  }

  return computed((): readonly SessionView[] => {
    changes.reportObserved();
    if (knownNames !== names.get()) known.clear();
    knownNames = names.get();
    const { sessionList } = state;
    return untracked(() => sessionList.map(({ id }) => rowOf(id)));
  });
}
