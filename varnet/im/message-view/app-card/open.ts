import type { MouseEvent } from 'react';
import { type Rec, text } from '../../../shared/read';
import { store } from '../../store';

/** What opens something of its own inside the card. */
const OPENERS = 'a, img.img-Illustration';

/** Opens what the card leads to, unless the click was meant for something else. */
export function openAttachmentUrl(event: MouseEvent, { url, urltarget }: Rec): void {
  const address = text(url);
  const isOther = event.target instanceof Element && event.target.closest(OPENERS);
  if (!address || isOther || getSelection()?.type === 'Range') return;
  event.stopPropagation();
  void store.action.additional.openUrl(address, { urltarget: text(urltarget) });
}
