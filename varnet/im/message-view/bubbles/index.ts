/*
 * Chooses the component that draws a message, by the type in its body. The table pairs each kind
 * with its bubble, and bubbleOf adds the fallbacks for content that isn't filled and for types the
 * table lacks.
 */
import type { ComponentType } from 'react';
import { byType, kindOf } from '../../../shared/messages';
import type { MessageBody } from '../../../shared/types';
import { text } from '../../../shared/values/read';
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
const bubbles = byType<ComponentType<BubbleProps>>({
  text: TextMessage,
  quote: QuoteMessage,
  link: LinkMessage,
  image: ImageMessage,
  mixed: MixedMessage,
  file: FileMessage,
  tip: TipsMessage,
  voice: AudioMessage,
  video: VideoMessage,
  location: LocationMessage,
  nameCard: NameCardMessage,
  appCard: AttachmentMessage,
  strongNotice: StrongNoticeMessage,
  mergedRecord: CombineMessage,
  miniApp: MiniAppMessage,
});

/**
 * Returns components defined at module level, so the same message gets the same component on each
 * render and React keeps its state.
 */
export function bubbleOf(msg: MessageBody): ComponentType<BubbleProps> {
  const type = text(msg.r?.type) ?? '';
  const { isFilled, read } = kindOf(type);
  // Comes before the table, so a message of a known type whose content fails its kind's isFilled
  // gets the summary instead of a bubble with nothing to show. Kinds without isFilled skip the
  // check.
  if (isFilled && !isFilled(read(msg))) return SummaryMessage;
  return bubbles[type] ?? PlaceholderMessage;
}
