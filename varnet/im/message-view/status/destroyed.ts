import { firstItem } from '../../../shared/messages';
import { record } from '../../../shared/read';
import type { MessageBody } from '../../../shared/types';

/** What the server puts in the place of a message that an administrator has destroyed. Nobody sees it. */
export const isDestroyMsg = (body: MessageBody): boolean =>
  record(firstItem(body, 'tips').content).event === 'adminDestroyMsg';

export const isHideDestroyMsg = isDestroyMsg;
