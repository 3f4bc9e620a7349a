import type { PicHost } from '../../pageinit/pic-preview';
import { drawIcon, find, iconButton } from '../dom';
import { say } from './words';

/** On Windows the window has no frame: its buttons are the page's. */
export function addWindowButtons(host: PicHost, close: () => void): void {
  document.body.classList.add('is-desktop-win');
  const maximize = iconButton('maximize', '最大化', () => host.send('maximizeToggle'));
  host.listen('maximizedChange', (isMaximized) => {
    maximize.title = say(isMaximized ? '还原' : '最大化');
    drawIcon(maximize, isMaximized ? 'restore' : 'maximize');
  });
  find('.window-closebar').append(
    iconButton('minimize', '最小化', () => host.send('minimize')),
    maximize,
    iconButton('close', '关闭', close),
  );
}
