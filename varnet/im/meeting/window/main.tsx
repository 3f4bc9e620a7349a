import { ShowDom } from 'component-kit';
import { classNames } from 'component-kit/class-names';
import { useState } from 'react';
import { getText } from '../../../shared/lang';
import { record, text } from '../../../shared/values/read';
import { logoutEvent, mainModalCloseEvent } from '../../store/meetings/events';
import { showErrorMsg } from '../../store/meetings/talk';
import { conferenceBase } from '../media/door';
import { withdrawQuestions } from './ask';
import { ConferenceMiniBar } from './mini-bar';
import { ConferenceWin } from './win';

/** How long the reason stays on the screen when a meeting couldn't be joined. */
const FAILED_MS = 3000;

/** Both stay on the page, so that a small meeting goes on as it was. */
function Panel({ takesKeys, onClose }: { takesKeys: boolean; onClose(): void }) {
  const [minimized, setMinimized] = useState(false);
  /** Whoever writes on in a dialog keeps it, until he brings the meeting to the front himself. */
  const [isInFront, setInFront] = useState(takesKeys);
  const onMinimized = (isMinimized: boolean) => {
    setMinimized(isMinimized);
    setInFront(!isMinimized);
  };
  return (
    <div className={classNames('panel-conference', minimized && 'panel-conference-minimized')}>
      <ConferenceWin
        takesKeys={takesKeys}
        isInFront={isInFront}
        onMinimized={onMinimized}
        onClose={onClose}
      />
      <ConferenceMiniBar isShown={minimized} onMinimized={onMinimized} />
    </div>
  );
}

/** Shows the window of a meeting and joins it. Resolves when the meeting was left and the window is gone. */
export function ConferenceMain(takesKeys = true): Promise<void> {
  return new Promise((resolve) => {
    const media = conferenceBase();
    const layer = new ShowDom();
    let isLeaving = false;
    let closing: ReturnType<typeof setTimeout> | undefined;

    const close = async (): Promise<void> => {
      isLeaving = true;
      withdrawQuestions();
      clearTimeout(closing);
      try {
        await media.exitConference();
      } catch (error) {
        // Nobody is kept in a meeting because leaving it has failed.
        console.error(error);
      }
      mainModalCloseEvent.off(close);
      logoutEvent.off(close);
      layer.remove();
      resolve();
    };
    const onConnectError = () => {
      void close();
      showErrorMsg(getText('conference.error.socket', '会议已结束或媒体服务异常，自动挂断。'));
    };
    const onFailed = (failure: unknown) => {
      // The user has left the meeting while he was joining it, so the failure needs no message.
      if (isLeaving) return;
      showErrorMsg(text(record(failure).errMsg) ?? String(failure));
      closing = setTimeout(close, FAILED_MS);
    };

    mainModalCloseEvent.on(close);
    logoutEvent.on(close);
    media.joinConference({ onConnectError }).catch(onFailed);
    layer.init(<Panel takesKeys={takesKeys} onClose={() => void close()} />);
  });
}
