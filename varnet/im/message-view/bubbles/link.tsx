import { kinds } from '../../../shared/messages';
import type { BubbleProps } from '../item';
import { Bubble } from './bubble';
import { LinkCard } from './link-card';

/** A page that somebody recommends. */
export const LinkMessage = (props: BubbleProps) => (
  <Bubble message={props} look="url" box={{ className: 'msg-card' }}>
    <LinkCard {...kinds.link.read(props.data.msg)} />
  </Bubble>
);
