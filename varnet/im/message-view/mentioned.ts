import type { MouseEvent } from 'react';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';

/** For lists of messages: a click on a mention shows the person. "Everybody" has no card. */
export function openMentioned({ target }: MouseEvent): void {
  const mention = target instanceof Element && target.closest<HTMLElement>('[data-type="at"]');
  if (!mention) return;
  const { id: uid, name } = mention.dataset;
  if (Number(uid) > 0) bus()?.emit(main.personalInfo, { uid, name });
}
