import { front } from 'component-kit/front';
import { observer } from 'mobx-react';
import type { MouseEvent, WheelEvent } from 'react';
import { msgTxt2html, unkonwnMsg } from '../../../shared/messages';
import { parseQuoteAuthorName } from '../../../shared/shared-utils';
import { Guard } from '../../../shared/widgets/guard';
import { RightMenus } from '../../../shared/widgets/right-menus';
import { emojis } from '../bubbles/emoji';
import { written } from '../bubbles/written';
import { openers } from './openers';
import type { Quoted } from './quoted';

interface Point {
  x: number;
  y: number;
}

/** Beside the pointer, so that it isn't on the popup already. */
const GAP = 2;
/** A click from the keyboard has no place. */
const SOMEWHERE = 200;

const toHtml = (text: string): string => msgTxt2html(text, [], emojis());

const WholeText = observer(({ summary }: Quoted) => (
  <div className="quote-text" {...written(parseQuoteAuthorName(unkonwnMsg(summary), ''), toHtml)} />
));

/** Shows a quoted message: in a popup, or as its kind is shown elsewhere. */
export function openQuoted(quoted: Quoted, { x, y }: Point): void {
  const content = openers[quoted.type ?? '']?.(quoted) ?? <WholeText {...quoted} />;
  if (content === true) return;

  const keep = (event: MouseEvent | WheelEvent) => event.stopPropagation();
  const popup = (
    // biome-ignore lint/a11y/noStaticElementInteractions: holds back what would close the popup
    // biome-ignore lint/a11y/useKeyWithClickEvents: what can be done in it hears the keys itself
    <div className="quote-popup" onClick={keep} onWheel={keep} onContextMenu={keep}>
      <Guard of={quoted}>{content}</Guard>
    </div>
  );
  const onWheel = (event: Event) => {
    const isInside = event.target instanceof Element && event.target.closest('.quote-popup');
    const shown = document.querySelector('.quote-popup');
    // Scrolling in a window that was opened from the popup doesn't close the popup.
    if (!isInside && shown && front.isFree(shown)) RightMenus.hide();
  };
  RightMenus.show({
    left: (x || SOMEWHERE) - GAP,
    top: (y || SOMEWHERE) - GAP,
    className: 'has-quote',
    content: popup,
    onHide: () => removeEventListener('wheel', onWheel, true),
  });
  addEventListener('wheel', onWheel, true);
}
