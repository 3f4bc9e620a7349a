import type { MouseEvent } from 'react';
import { type Rec, text } from '../../../shared/values/read';
import { store } from '../../store';

/** Elements inside a card that handle clicks themselves. */
const OTHERS = 'a, button, img.img-Illustration';

/** Whether a click was meant for such an element inside the one that hears it. */
export function isForOther({ target, currentTarget }: MouseEvent): boolean {
  const other = target instanceof Element ? target.closest(OTHERS) : null;
  return other !== null && other !== currentTarget && currentTarget.contains(other);
}

/** Opens what the card leads to, unless the click was meant for something else. */
export function openAttachmentUrl(event: MouseEvent, { url, urltarget }: Rec): void {
  const address = text(url);
  if (!address || isForOther(event) || getSelection()?.type === 'Range') return;
  event.stopPropagation();
  void store.action.additional.openUrl(address, { urltarget: text(urltarget) });
}
