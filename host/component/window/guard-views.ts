import { page as mainPage, viewPreferences } from '../../config';
import type { Page } from '../../types';
import { isFile } from '../bridge/trust';

/**
 * Only our own page may embed others: whoever holds a view can run scripts in it, and so read what any
 * site or file shows there.
 */
export function guardViews(page: Page): void {
  page.on('will-attach-webview', (event, preferences) => {
    if (!isFile(page, mainPage)) event.preventDefault();
    Object.assign(preferences, viewPreferences);
  });
}
