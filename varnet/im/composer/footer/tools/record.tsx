import { observer } from 'mobx-react';
import { useEffect, useState } from 'react';
import { getText } from '../../../../shared/lang';
import { bus } from '../../../../shared/page';
import { SvgIcon } from '../../../../shared/svg-icon';
import { ChatRecord } from '../../../records';
import { store } from '../../../store';
import type { FooterTool } from './tool';

const CLOSE = 'closeChatRecord';

/** Each conversation has its own, so that another one closes the window. */
const RecordTool = observer(function RecordTool() {
  const [isOpen, setOpen] = useState(false);
  useEffect(() => {
    const close = () => setOpen(false);
    bus()?.on(CLOSE, close);
    return () => bus()?.off(CLOSE, close);
  }, []);
  const session = store.action.session.getCurrSessionInfo();
  return (
    <>
      <button
        type="button"
        className="tool"
        title={getText('messagePage.footer.button.record', '聊天记录')}
        onClick={() => setOpen(true)}
      >
        <SvgIcon type="iconliaotianjilu" />
      </button>
      {isOpen && session && <ChatRecord visible session={session} close={() => setOpen(false)} />}
    </>
  );
});

export const recordTool: FooterTool = { id: 'record', Tool: RecordTool };
