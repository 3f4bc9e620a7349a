/*
 * Chooses what fills the pane from the current id and its session record, and draws again when
 * either changes.
 */
import { observer } from 'mobx-react';
import picture from '../../../look/pictures/main_none.svg';
import { foldAppId } from '../../shared/records';
import { ChatMainBox } from '../chat-window';
import { FoldAppsPanel } from '../session-list';
import { store } from '../store';
import { PaneWords } from './opening';

const NothingOpen = () => (
  <div className="im-none">
    <img src={picture} alt="" width="200" />
    <PaneWords />
  </div>
);

/** Beside the list: the open conversation, or the folded apps. */
export const ChatArea = observer(function ChatArea() {
  const { current, sessionInfo } = store.state.session;
  if (current === foldAppId) return <FoldAppsPanel />;
  // An id without a record counts as nothing open, so the pane has room to say what is being
  // opened.
  const session = current === null ? undefined : sessionInfo.get(current);
  return session ? <ChatMainBox sesData={session} /> : <NothingOpen />;
});
