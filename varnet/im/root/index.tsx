import { useEffect, useState } from 'react';
import { loginText } from '../../shared/page';
import { MessagePanel } from '../message-panel';
import { store } from '../store';
import { listenToPushes } from './pushes';
import './root.css';

/** Nothing of this user stays when the next one logs in. */
function forgetUser(): void {
  const { message, app, group, session } = store.action;
  for (const { destroy } of [message, app, group, session]) destroy();
}

/** The messages: it listens to the server for as long as the user is logged in, whatever tab is open. */
export function ImPanel() {
  useState(() => window.__zxDesktop__?.clearCache());

  useEffect(() => {
    const stop = listenToPushes();
    // The window gets its full size, and the one that this user last gave it.
    void window._zx_funs?.openResize(loginText('uid'));
    return () => {
      stop();
      forgetUser();
    };
  }, []);

  return (
    <div className="panel-im-wrap">
      <MessagePanel />
    </div>
  );
}
