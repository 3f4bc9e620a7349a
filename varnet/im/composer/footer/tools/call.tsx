/*
 * Puts a button in the footer that opens and closes the strong-notice dialog for the current
 * conversation.
 */
import { useState } from 'react';
import { getText } from '../../../../shared/lang';
import { loginText } from '../../../../shared/page';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { store } from '../../../store';
import { StrongNoticeModal } from '../../strong-notice';
import type { FooterTool } from './tool';

function CallTool() {
  const [isOpen, setOpen] = useState(false);
  // The session is looked up only while the dialog is open. If there is none, nothing is drawn,
  // although the open flag stays set until the next click.
  const session = isOpen && store.action.session.getCurrSessionInfo();
  return (
    <>
      <ToolButton
        icon="iconqiangtongzhio"
        title={getText('messagePage.footer.button.call', '强通知')}
        onClick={() => setOpen(!isOpen)}
      />
      {session && <StrongNoticeModal session={session} closeCbk={() => setOpen(false)} />}
    </>
  );
}

/** Not shown in the conversation with oneself. */
export const callTool: FooterTool = {
  id: 'call',
  isShown: () => store.state.session.current !== loginText('uid'),
  Tool: CallTool,
};
