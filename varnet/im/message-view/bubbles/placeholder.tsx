import { getText } from '../../../shared/lang';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';

/** Stands for every kind that this client doesn't know. */
export const PlaceholderMessage = (props: BubbleProps) => (
  <Bubble message={props} look="text">
    <span className="msg-none">
      {getText('messagePageBody.default.text1', '暂不支持显示该类型的消息')}
    </span>
  </Bubble>
);
