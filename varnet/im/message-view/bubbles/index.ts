import type { ComponentType } from 'react';
import { kindOf, kinds } from '../../../shared/messages';
import { table, text } from '../../../shared/read';
import type { MessageBody } from '../../../shared/types';
import { AttachmentMessage } from '../app-card';
import type { BubbleProps } from '../item';
import { FileMessage } from './file';
import { ImageMessage } from './image';
import { LinkMessage } from './link';
import { LocationMessage } from './location';
import { CombineMessage } from './merged-record';
import { MiniAppMessage } from './mini-app';
import { MixedMessage } from './mixed';
import { NameCardMessage } from './name-card';
import { PlaceholderMessage } from './placeholder';
import { StrongNoticeMessage } from './strong-notice';
import { SummaryMessage } from './summary';
import { QuoteMessage, TextMessage } from './text';
import { TipsMessage } from './tips';
import { VideoMessage } from './video';
import { AudioMessage } from './voice';

/** What each kind of message looks like. */
const bubbles = table<ComponentType<BubbleProps>>({
  [kinds.text.type]: TextMessage,
  [kinds.quote.type]: QuoteMessage,
  [kinds.link.type]: LinkMessage,
  [kinds.image.type]: ImageMessage,
  [kinds.mixed.type]: MixedMessage,
  [kinds.file.type]: FileMessage,
  [kinds.tip.type]: TipsMessage,
  [kinds.voice.type]: AudioMessage,
  [kinds.video.type]: VideoMessage,
  [kinds.location.type]: LocationMessage,
  [kinds.nameCard.type]: NameCardMessage,
  [kinds.appCard.type]: AttachmentMessage,
  [kinds.strongNotice.type]: StrongNoticeMessage,
  [kinds.mergedRecord.type]: CombineMessage,
  [kinds.miniApp.type]: MiniAppMessage,
});

export function bubbleOf(msg: MessageBody): ComponentType<BubbleProps> {
  const type = text(msg.r?.type) ?? '';
  const { isFilled, read } = kindOf(type);
  if (isFilled && !isFilled(read(msg))) return SummaryMessage;
  return bubbles[type] ?? PlaceholderMessage;
}
