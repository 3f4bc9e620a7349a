export type {
  BubbleProps,
  MessageConversation,
  MessageData,
  MessageItemHandle,
  MessageItemProps,
} from './item';
export { MessageList, type MessageListProps } from './list';
export { MessageItem } from './message-item';
