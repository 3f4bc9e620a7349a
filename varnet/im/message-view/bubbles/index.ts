import type { ComponentType } from 'react';
import { kinds } from '../../../shared/messages';
import { table } from '../../../shared/read';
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
import { QuoteMessage, TextMessage } from './text';
import { TipsMessage } from './tips';
import { VideoMessage } from './video';
import { AudioMessage } from './voice';

/** What each kind of message looks like. One line that says what it is does until there is more. */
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

export const bubbleOf = (type = ''): ComponentType<BubbleProps> =>
  bubbles[type] ?? PlaceholderMessage;
