import type { ComponentType } from 'react';
import { kinds } from '../../../shared/messages';
import { table } from '../../../shared/read';
import type { BubbleProps } from '../item';
import { FileMessage } from './file';
import { ImageMessage } from './image';
import { LinkMessage } from './link';
import { MixedMessage } from './mixed';
import { PlaceholderMessage } from './placeholder';
import { SummaryMessage } from './summary';
import { QuoteMessage, TextMessage } from './text';
import { TipsMessage } from './tips';

/** What each kind of message looks like. One line that says what it is does until there is more. */
const bubbles = table<ComponentType<BubbleProps>>({
  [kinds.text.type]: TextMessage,
  [kinds.quote.type]: QuoteMessage,
  [kinds.link.type]: LinkMessage,
  [kinds.image.type]: ImageMessage,
  [kinds.mixed.type]: MixedMessage,
  [kinds.file.type]: FileMessage,
  [kinds.tip.type]: TipsMessage,
  [kinds.voice.type]: SummaryMessage,
  [kinds.video.type]: SummaryMessage,
  [kinds.location.type]: SummaryMessage,
  [kinds.nameCard.type]: SummaryMessage,
  [kinds.appCard.type]: SummaryMessage,
  [kinds.strongNotice.type]: SummaryMessage,
  [kinds.mergedRecord.type]: SummaryMessage,
  [kinds.miniApp.type]: SummaryMessage,
});

export const bubbleOf = (type = ''): ComponentType<BubbleProps> =>
  bubbles[type] ?? PlaceholderMessage;
