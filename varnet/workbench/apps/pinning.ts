/*
 * Guards the list of pinned apps in the store: pin keeps to the upper limit, and unpin asks the
 * user first.
 */
import { getText } from '../../shared/lang';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { warn } from '../signed-address';
import workbench from '../store';

const MOST_PINNED = 10;

const { appsStore } = workbench.store;
const { addStickAppId, delStickAppId } = workbench.action.appsAction;

export const isPinned = (id: string): boolean => appsStore.stickAppIds.includes(id);

/**
 * Doesn't look whether the id is pinned already, and the store would append it twice: callers ask
 * isPinned first. With 9 pinned the tenth is still added, with 10 there is a warning.
 */
export function pin(id: string): void {
  if (appsStore.stickAppIds.length < MOST_PINNED) addStickAppId(id);
  else warn(getText('workbench.tooMany', '最多只能添加 10 个常用应用，请先移除之后再添加。'));
}

export async function unpin(id: string): Promise<void> {
  const answer = await confirmDialog({
    title: getText('workbench.unpin', '移出常用'),
    content: getText('workbench.unpinAsk', '确定将该应用移出常用应用吗？'),
  });
  if (answer === 'enter') delStickAppId(id);
}
