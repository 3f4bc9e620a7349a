import ondrel from 'ondrel';
import { mainState } from '../../shared/page';
import { foldAppId, foldGroupId, getFoldConf } from '../../shared/records';
import { store } from '../store';
import { isRealId } from '../store/ids';

/**
 * The ids of the active rows: the open conversation's, and that of the entry into which it is
 * folded.
 */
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
