/*
 * Switches the page's title and icon between plain and marked once a second while there is a
 * total. A changed total ends the old interval and starts another.
 */
import { useEffect } from 'react';
import markedIcon from '../../../look/pictures/favicon-badge.png';
import { packConfig } from '../../shared/app-config';

const PERIOD = 1000;

/** In a browser the tab itself tells of unread messages; 0 stops it. */
export function useBlinkingTitle(total: number | string): void {
  useEffect(() => {
    if (packConfig.isDesktop || !total) return;
    const icon = document.getElementById('favicon');
    const plainIcon = icon?.getAttribute('href') ?? '';
    const title = packConfig.main.webTitle || document.title;
    let isMarked = false;
    const show = (marked: boolean) => {
      isMarked = marked;
      document.title = marked ? `${title}(${total})` : title;
      icon?.setAttribute('href', marked ? markedIcon : plainIcon);
    };
    const timer = setInterval(() => show(!isMarked), PERIOD);
    // The plain state has to be back before the next run reads title and icon, or a marked title
    // could be taken for the plain one: "Chat(3)" would become "Chat(3)(4)".
    return () => {
      clearInterval(timer);
      show(false);
    };
  }, [total]);
}
