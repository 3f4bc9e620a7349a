import { mainState } from '../../shared/page';
import { store } from '../store';
import type { SessionView } from '../store/views';
import { ALL, type convClasses } from './classes/classes';

export interface ShownList {
  rows: readonly SessionView[];
  /** The part that is shown, if it isn't the whole list: the folded groups, or a class. */
  part?: 'folded' | 'class';
  /** The shown class, if the user can fill it himself. */
  ownClass?: ConvClass;
  /** Whether the list shows all conversations, and can be loaded again. */
  isWhole?: boolean;
}

type ConvClass = ReturnType<typeof convClasses>[number];

/** The part of the conversations that the list shows now. */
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
