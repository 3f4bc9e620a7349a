export type { BubbleProps, MessageData, MessageItemHandle, MessageItemProps } from './item';
export { MessageItem } from './message-item';
