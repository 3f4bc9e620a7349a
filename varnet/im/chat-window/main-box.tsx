/*
 * Lays out the open conversation: head, messages, the composer or an app's menus, and the two side
 * panels when their switches in the store are on. `Conversation` owns an `OpenChat`, whose loading
 * state feeds the message list. Its key is the conversation's id, so another conversation gets a
 * new `OpenChat`.
 */
import './main-box.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import type { SessionRecord } from '../../shared/types';
import { AppSessionMenus, ChatFooter } from '../composer';
import { MessageList } from '../message-view';
import { store } from '../store';
import { ChatHead } from './head';
import { OpenChat } from './open-chat';
import { PinMsgs } from './pins';
import { Setting } from './settings';

/** The view of one conversation. It is created anew for the next one. */
const Conversation = observer(function Conversation({ sesData }: { sesData: SessionRecord }) {
  // Built once per mount, because `OpenChat` copies id and type and wouldn't notice a change of
  // `sesData`.
  const [chat] = useState(() => new OpenChat(sesData));
  // React calls the function that `start` returns on unmount, which ends the listeners.
  useEffect(() => chat.start(), [chat]);
  return (
    <>
      <ChatHead sessionData={sesData} />
      <MessageList
        sessionData={sesData}
        msgListLoading={chat.isLoading}
        onRetry={chat.hasFailed ? chat.load : undefined}
      />
    </>
  );
});

/** The open conversation. */
export const ChatMainBox = observer(function ChatMainBox({ sesData }: { sesData: SessionRecord }) {
  const { settingSwitch, pinMsgsSwitch } = store.state.session;
  return (
    <div className="panel-im-mainBox">
      <Conversation key={sesData.id} sesData={sesData} />
      {sesData.type === ondrel.CONVERSATION_TYPE_APP ? <AppSessionMenus /> : <ChatFooter />}
      {settingSwitch && <Setting sessionData={sesData} />}
      {pinMsgsSwitch && <PinMsgs key={sesData.id} sessionData={sesData} />}
    </div>
  );
});
