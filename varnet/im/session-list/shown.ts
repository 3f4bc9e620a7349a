import { mainState } from '../../shared/page';
import { store } from '../store';
import type { SessionView } from '../store/views';
import { ALL, type convClasses } from './classes/classes';

export interface ShownList {
  rows: readonly SessionView[];
  /** Not all of them, but the folded groups or a class. */
  part?: 'folded' | 'class';
  /** The class that the user fills. */
  ownClass?: ConvClass;
  /** Everything there is, which can be loaded anew. */
  isWhole?: boolean;
}

type ConvClass = ReturnType<typeof convClasses>[number];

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
  return { rows, part: 'class', ...(!one.isBuiltin && { ownClass: one }) };
}
