import type { ShowDom } from 'component-kit';
import { getText } from '../../../shared/lang';
import { confirmDialog } from '../../../shared/widgets/dialogs';
import { CONFERENCE_RING_SRC } from '../../store/meetings/constants';
import { log } from '../control/log';
import type { VideoControl } from './elements';

/** A short sound is enough: after it the browser allows more. */
const RELEASE_MS = 30;

/** Right below the call's popup, so that the call can be answered before the question. */
const BELOW_CALL = 9398;

/** The tone of a call, for who calls and for who is called. */
export function ring(elements: () => VideoControl) {
  let wasAnswered = false;
  /** Whether the page may ring. It goes with the call. */
  let question: ShowDom | undefined;

  async function release(): Promise<void> {
    try {
      await elements().playRing(CONFERENCE_RING_SRC);
      setTimeout(() => void elements().pauseRing(CONFERENCE_RING_SRC), RELEASE_MS);
    } catch (refusal) {
      log('铃声未获允许', refusal);
    }
  }

  function askToRing(): void {
    const text = getText(
      'conference.allowRing',
      '会议服务需要主动播放呼叫铃声，但当前浏览器不允许。\n请确定是否允许？',
    );
    const close = (): void => {
      wasAnswered = true;
      question = undefined;
    };
    question = confirmDialog({
      zIndex: BELOW_CALL,
      title: getText('conference.tip', '提示'),
      content: <span style={{ whiteSpace: 'pre-line' }}>{text}</span>,
      isUncalled: true,
      onEnter() {
        close();
        void release();
      },
      onCancel: close,
    });
  }

  return {
    async playRing(): Promise<void> {
      try {
        await elements().playRing(CONFERENCE_RING_SRC);
      } catch (error) {
        log('铃声未能播放', error);
        // Pausing before the sound has begun also ends here, and is no refusal.
        const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
        if (isRefused && !wasAnswered && !question) askToRing();
      }
    },
    pauseRing(): Promise<void> {
      question?.remove();
      question = undefined;
      return elements().pauseRing(CONFERENCE_RING_SRC);
    },
  };
}
