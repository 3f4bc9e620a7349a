/*
 * Sets up the page's side of the desktop client: notifications, message box, host requests and a
 * few commands. `createDesktop` builds the parts once, publishes them on `window`, and then
 * registers the listeners and starts the box. Host commands are passed on as bus events or
 * straight to the part concerned.
 */
import { front } from 'component-kit/front';
import type { ZxDesktop } from '../../globals';
import zxFuns from '../../shared/host/zx-funs';
import { bus } from '../../shared/page';
import { main } from '../../shared/page/event-names';
import { open as openPictures } from '../message-view/preview';
import { answerHost, pageActions } from './host-requests';
import { debugMessageBox, MessageBox } from './message-box';
import { Notices } from './notices';
import { onScreenShot } from './screenshot';

function openSearch(): void {
  front.expectCall();
  bus()?.emit(main.searchView, true);
}

function openPreferences(): void {
  front.expectCall();
  bus()?.emit('setting', true);
}

function listen(box: MessageBox): void {
  zxFuns.receive('setting', openPreferences);
  zxFuns.receive('searchCommand', openSearch);
  zxFuns.receive('screenShotDone', onScreenShot);
  zxFuns.receive('sendImgFileToConv', (_event, { imgUrl }) =>
    bus()?.emit('sendImgFileToConv', { imgUrl }),
  );
  if (zxFuns.msgBoxEvtKey) zxFuns.receive(zxFuns.msgBoxEvtKey, box.onEvent);
  bus()?.on('openPicPreview', openPictures);
}

/**
 * Creates `__zxDesktop__`, through which the host and other modules reach the notifications and the
 * message box. Later calls answer the same one.
 */
export function createDesktop(): ZxDesktop {
  window.__wvq_msgbox_debug = debugMessageBox;
  // Going on here would register the listeners twice and start a second box beside the first.
  if (window.__zxDesktop__) return window.__zxDesktop__;

  const notices = new Notices();
  const box = new MessageBox();
  window._wvq_showGlobalSearch = openSearch;
  window._wvq_navtiveBridgeActions = pageActions;
  // The collections are the live ones, not copies. Functions are handed over without their object,
  // which works because they are arrow functions in fields; `closeAll` is an ordinary method and
  // must be called on `notices`.
  window.__zxDesktop__ = {
    notifyArr: notices.open,
    sendNotify: notices.send,
    killNotify: notices.close,
    clearCache() {
      notices.closeAll();
      void zxFuns.updateDock(0);
      void zxFuns.updateTray(0);
      box.clear();
    },
    msgBoxConversations: box.entries,
    clearMsgBox: box.clear,
    setMsgBoxConversations: box.set,
    _initMsgBox: box.watch,
    _onMsgBoxEvt: box.onEvent,
  };
  listen(box);
  answerHost();
  box.watch();
  return window.__zxDesktop__;
}
