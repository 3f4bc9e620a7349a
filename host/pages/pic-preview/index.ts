/*
 * Starts the picture window: builds the viewer and the text finder, ties buttons, keys and wheel
 * to them, and follows the host's orders. The viewer passes the address of its picture on to the
 * text finder. The first `render` comes after all of this, when everything that reacts to it is in
 * place.
 */
import './index.css';
import type { PicHost } from '../../pageinit/pic-preview';
import { find } from '../dom';
import { followKeys, followWheel } from './controls';
import { makeSaving } from './saving';
import { speak } from './speech';
import { Status } from './status';
import { TextFinder } from './text-finder';
import { watchZoom } from './toasts';
import { addTools } from './tool-bar';
import { Viewer } from './viewer';
import { addWindowButtons } from './window-buttons';

declare global {
  interface Window {
    /** By the start script; absent outside the client. */
    picHost?: PicHost;
  }
}

function start(host: PicHost, status: Status): void {
  const text = new TextFinder(host, status);
  const viewer = new Viewer(host, status, (url) => text.setPicture(url));

  // The window's buttons and the Escape key share this. The host is told before the window closes,
  // as the page can't count on running any further afterwards.
  const close = () => {
    viewer.clear();
    host.send('showMainWinByDemand');
    window.close();
  };

  addTools(viewer, text, makeSaving(host));
  if (host.isWindows) addWindowButtons(host, close);
  find('.turn.up').addEventListener('click', () => viewer.turnPage('up'));
  find('.turn.down').addEventListener('click', () => viewer.turnPage('down'));
  followKeys(viewer, close);
  followWheel(host, viewer.picture);
  watchZoom(host);

  host.listen('languageChange', (language) => speak(String(language)));
  host.listen('updatePicPreview', () => viewer.render());
  host.listen('windowCloseToHideBefore', () => viewer.clear());
  host.listen('autoResetPicSize', () => viewer.picture.fit(''));
  host.listen('getImgOcrTxt', () => text.toggle());
  viewer.render(true);
}

const status = new Status();
// Without a host there is nothing to show pictures from, so only a message appears.
if (window.picHost) start(window.picHost, status);
else status.show('outside', true);
