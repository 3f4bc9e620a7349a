import { CONSTANTS } from '../../shared/app-config';
import { getText } from '../../shared/lang';
import { mainAction } from '../../shared/page';
import { sayFarewell } from '../farewells';
import { store } from '../store';
import { leaving } from '../store/groups/leaving';

/** Why the user can't be in a group any more, by the server's code. */
export function endOfGroup(code: string, title: string): string | undefined {
  const name = { text: title || '-' };
  const reasons: Readonly<Record<string, string>> = {
    [CONSTANTS.GROUP_STATUS_DISBAND]: getText('groupPage.error.delete', '群聊{text}已被解散', name),
    [CONSTANTS.GROUP_STATUS_kick]: getText('groupPage.error.out', '你已被移出群聊【{text}】', name),
  };
  return reasons[code];
}

/**
 * Tells the user why a conversation can't go on, and removes it when he has answered. If he is
 * elsewhere, he is told when he comes back, since the server is asked again then.
 */
export function showRemoved(id: string, content: string, isGroupGone = false): void {
  const isThere = id === store.state.session.current && mainAction()?.mainInfo.currNavIsMsg();
  if (!isThere || leaving.has(id)) return;
  sayFarewell(id, {
    kind: 'error',
    title: getText('sessionPage.title', '提示'),
    content: content || getText('sessionPage.remove', '移除会话'),
    isGroupGone,
  });
}
