/*
 * Deletes or forwards a favourite when the user asks for it. Deletion reaches the store after a
 * confirmation. Forwarding turns the kept messages into a single payload, measures it if it was
 * merged, and hands it to the picker, which reports back through a callback.
 */
import { getText } from '../../shared/lang';
import { getMsgsTitle } from '../../shared/shared-utils';
import { confirmDialog } from '../../shared/widgets/dialogs';
import { toast } from '../../shared/widgets/toast';
import { forwardMessage } from '../pickers';
import { buildCombineMessage } from '../send/merged';
import { store } from '../store';
import type { FavouriteRecord } from '../store/favourites';

/** The longest merged message that can be forwarded, in characters of JSON. */
const MOST = 102_400;
const FAILURE_SECONDS = 4;
const SUCCESS_SECONDS = 5;

export async function deleteCollection(id: string): Promise<void> {
  const answer = await confirmDialog({
    title: getText('mycollection.removeTitle', '确认删除本收藏记录吗？'),
    content: getText('mycollection.removeAsk', '请确认是否要删除当前正在查看的收藏记录。'),
    btnType: 'danger',
  });
  if (answer === 'enter') void store.action.collection.removeCollection(id);
}

/** Forwards a single message as it is, and several merged into one. */
export function forwardCollection({ msgs, object_type, name }: FavouriteRecord): void {
  const bodies = msgs.map(({ msg_content }) => msg_content);
  const [only] = bodies;
  // A favourite without any messages takes the merging branch too, with an empty list.
  const messages =
    only && bodies.length === 1
      ? [only]
      : [buildCombineMessage(getMsgsTitle(object_type, name), bodies)];
  // The length counts UTF-16 units of the whole array's JSON, brackets included, and exactly
  // 102400 still passes. A single message isn't measured.
  if (bodies.length > 1 && JSON.stringify(messages).length > MOST) {
    const content = getText('mycollection.tooLarge', '转发失败！消息量超过合并转发限制。');
    toast.error({ content, duration: FAILURE_SECONDS });
    return;
  }
  forwardMessage({
    messages,
    // Success alone is announced here; for any other outcome this callback stays silent.
    onCallback(isSent) {
      const content = getText('mycollection.forwarded', '转发成功。');
      if (isSent) toast.success({ content, duration: SUCCESS_SECONDS });
    },
  });
}
