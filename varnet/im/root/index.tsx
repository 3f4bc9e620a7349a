import { useEffect, useState } from 'react';
import { afterList } from '../../shared/answers/after-list';
import { bus, loginText } from '../../shared/page';
import { noteNewLine } from '../chat-window/info';
import { MyCollection } from '../favourites';
import { initConference, uninitConference } from '../meeting';
import { forwardPicture } from '../message-view/forward';
import { listenToPushes } from '../pushes/pushes';
import { SessionListAside } from '../session-list';
import { store } from '../store';
import { ChatArea } from './chat-area';
import { OpeningNotice } from './opening';
import { SidePanel } from './side-panel';
import './root.css';

/** Meetings start late, so that the conversations appear first. */
const MEETINGS_AFTER_MS = 3000;

/** Makes calls possible in both directions. Answers how to stop that. */
function startMeetings(): () => void {
  const timer = setTimeout(initConference, MEETINGS_AFTER_MS);
  return () => {
    clearTimeout(timer);
    uninitConference();
  };
}

/** Nothing of this user stays when the next one logs in. */
function forgetUser(): void {
  const { message, app, group, session } = store.action;
  for (const { destroy } of [message, app, group, session]) destroy();
}

/** The messages. It listens to the server as long as the user is logged in, whatever tab is open. */
export function ImPanel() {
  useState(() => window.__zxDesktop__?.clearCache());

  useEffect(() => {
    const stop = listenToPushes();
    const stopMeetings = startMeetings();
    bus()?.on('sendImgFileToConv', forwardPicture);
    bus()?.on('pellinWebSocketRebirth', noteNewLine);
    afterList(store.action.emo.getEmoSync);
    afterList(store.action.emo.getEmoTabs);
    // The window gets its full size, and the one that this user last gave it.
    void window._zx_funs?.openResize(loginText('uid'));
    return () => {
      stop();
      stopMeetings();
      bus()?.off('sendImgFileToConv', forwardPicture);
      bus()?.off('pellinWebSocketRebirth', noteNewLine);
      forgetUser();
    };
  }, []);

  return (
    <div className="panel-im-wrap">
      <SessionListAside />
      <ChatArea />
      <SidePanel />
      <MyCollection />
      <OpeningNotice />
    </div>
  );
}
