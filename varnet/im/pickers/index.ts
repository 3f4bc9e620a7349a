import type { MessagingParts } from '../host/parts';

export type { ForwardRequest, PickerRequest } from '../host/parts';

/**
 * The dialogs in which people and conversations are chosen. What would open one that isn't there stays
 * hidden, so ask for it each time: `pickers.forwardMessage?.({ messages })`.
 */
export const pickers: Pick<MessagingParts, 'forwardMessage' | 'chooseAny'> = {};
