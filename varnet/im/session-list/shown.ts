import { mainState } from '../../shared/page';
import { store } from '../store';
import type { SessionView } from './views';

export interface ShownList {
  rows: readonly SessionView[];
  /** Not all of them, but the folded groups or a class. */
  part?: 'folded' | 'class';
  /** A class that the user fills. */
  isOwnClass?: boolean;
  /** Everything there is, which can be loaded anew. */
  isWhole?: boolean;
}

const ALL = '1';

/** What the list shows now. */
export function shownList(): ShownList {
  const { session } = store.computed;
  const { foldConv, convGroup } = mainState()?.msgTrain ?? {};
  if (foldConv?.curr === 'group') return { rows: session.foldGroupSess, part: 'folded' };
  const id = convGroup?.currClsId ?? ALL;
  if (id === ALL) return { rows: session.recentFilterFoldGroupSess, isWhole: true };
  const one = convGroup?.list.find((each) => each.id === id && each.isShow === 1);
  if (!one) return { rows: session.recentFilterFoldGroupSess };
  const rows = session.recentAllSessions.filter(one.incSesId);
  return { rows, part: 'class', isOwnClass: !one.isBuiltin };
}
