import './main-box.css';
import { observer } from 'mobx-react';
import ondrel from 'ondrel';
import { useEffect, useState } from 'react';
import type { SessionRecord } from '../../shared/types';
import { ChatFooter } from '../composer';
import { MessageList } from '../message-view';
import { ChatHead } from './head';
import { OpenChat } from './open-chat';

/** Of one conversation; the next one gets a new one. */
const Conversation = observer(function Conversation({ sesData }: { sesData: SessionRecord }) {
  const [chat] = useState(() => new OpenChat(sesData));
  useEffect(() => chat.start(), [chat]);
  return (
    <>
      <ChatHead sessionData={sesData} />
      <MessageList sessionData={sesData} msgListLoading={chat.isLoading} />
    </>
  );
});

/** The open conversation. */
export function ChatMainBox({ sesData }: { sesData: SessionRecord }) {
  return (
    <div className="panel-im-mainBox">
      <Conversation key={sesData.id} sesData={sesData} />
      {sesData.type !== ondrel.CONVERSATION_TYPE_APP && <ChatFooter />}
    </div>
  );
}
