import { observer } from 'mobx-react';
import picture from '../../../look/pictures/main_none.svg';
import { getText } from '../../shared/lang';
import { foldAppId } from '../../shared/records';
import { store } from '../store';
import { screens } from './screens';

const NothingOpen = () => (
  <div className="im-none">
    <img src={picture} alt="" width="200" />
    <p>{getText('messagePage.none', '选择一个会话，开始聊天')}</p>
  </div>
);

/** Beside the list: the open conversation, or the folded apps. */
export const ChatArea = observer(function ChatArea() {
  const { current, sessionInfo } = store.state.session;
  const { chat: Chat, foldedApps: FoldedApps } = screens;
  if (current === foldAppId && FoldedApps) return <FoldedApps />;
  const session = current === null ? undefined : sessionInfo.get(current);
  return session && Chat ? <Chat sesData={session} /> : <NothingOpen />;
});
