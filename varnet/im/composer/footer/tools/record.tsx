/*
 * Opens the records of the current conversation in a window. The button only opens it; it is
 * closed by the window itself or by an event on the page's bus.
 */
import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../../shared/lang';
import { bus } from '../../../../shared/page';
import { ToolButton } from '../../../../shared/widgets/tool-button';
import { ChatRecord } from '../../../records';
import { store } from '../../../store';
import type { FooterTool } from './tool';

const CLOSE = 'closeChatRecord';

/** Drawn for each conversation anew, so that the window closes when another one opens. */
const RecordTool = observer(function RecordTool() {
  const [isOpen, setOpen] = useState(false);
  // `off` needs the very function that `on` was given. The effect runs once for each mount, so the
  // bus has to exist by then for the event to be heard.
  useEffect(() => {
    const close = () => setOpen(false);
    bus()?.on(CLOSE, close);
    return () => bus()?.off(CLOSE, close);
  }, []);
  const session = store.action.session.getCurrSessionInfo();
  return (
    <>
      <ToolButton
        icon="iconliaotianjilu"
        title={getText('messagePage.footer.button.record', '聊天记录')}
        onClick={() => setOpen(true)}
      />
      {isOpen && session && <ChatRecord visible session={session} close={() => setOpen(false)} />}
    </>
  );
});

export const recordTool: FooterTool = { id: 'record', Tool: RecordTool };
