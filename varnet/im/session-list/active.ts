import ondrel from 'ondrel';
import { mainState } from '../../shared/page';
import { foldAppId, foldGroupId, getFoldConf } from '../../shared/records';
import { store } from '../store';
import { isRealId } from '../store/ids';

/** The rows that stand for what is open: its own, or that of the entry it is folded into. */
export function activeRows(): readonly string[] {
  const { current, sessionInfo } = store.state.session;
  const isOfApp =
    isRealId(current) &&
    sessionInfo.get(current)?.type === ondrel.CONVERSATION_TYPE_APP &&
    !getFoldConf().whiteMap[current];
  return [
    ...(current === null ? [] : [current]),
    ...(isOfApp ? [foldAppId] : []),
    ...(mainState()?.msgTrain.foldConv.curr === 'group' ? [foldGroupId] : []),
  ];
}
