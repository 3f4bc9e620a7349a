export type { MessageConversation, MessageData } from './item';
export { MessageList } from './list';
export { MessageItem } from './message-item';
