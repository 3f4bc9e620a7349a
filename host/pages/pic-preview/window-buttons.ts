/*
 * Adds minimize, maximize and close buttons to the page; the first two send their clicks to the
 * host, while close runs the function that the caller gives.
 */
import type { PicHost } from '../../pageinit/pic-preview';
import { drawIcon, find, iconButton } from '../dom';
import { mark } from './speech';

/** On Windows the window has no frame: its buttons are the page's. */
export function addWindowButtons(host: PicHost, close: () => void): void {
  document.body.classList.add('is-desktop-win');
  const maximize = iconButton('maximize', () => host.send('maximizeToggle'));
  // A click alone doesn't change the button: title and icon switch only when the host reports the
  // new state.
  host.listen('maximizedChange', (isMaximized) => {
    mark(maximize, 'title', isMaximized ? 'restore' : 'maximize');
    drawIcon(maximize, isMaximized ? 'restore' : 'maximize');
  });
  find('.window-closebar').append(
    mark(
      iconButton('minimize', () => host.send('minimize')),
      'title',
      'minimize',
    ),
    mark(maximize, 'title', 'maximize'),
    mark(iconButton('close', close), 'title', 'close'),
  );
}
