import type { ComponentType } from 'react';
import { kinds } from '../../../shared/messages';
import { table } from '../../../shared/read';
import type { BubbleProps } from '../item';
import { SummaryMessage } from './summary';
import { TextMessage } from './text';

/** What each kind of message looks like. */
const bubbles = table<ComponentType<BubbleProps>>({
  [kinds.text.type]: TextMessage,
});

/** A kind that has no bubble reads as one calm line. */
export const bubbleOf = (type = ''): ComponentType<BubbleProps> => bubbles[type] ?? SummaryMessage;
