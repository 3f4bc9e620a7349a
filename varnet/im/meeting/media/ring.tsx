import { getText } from '../../../shared/lang';
import { CONFERENCE_RING_SRC } from '../control/constants';
import { log } from '../control/log';
import { showConfirm } from '../control/talk';
import type { VideoControl } from './elements';

/** Long enough for the browser to take the sound as wanted. */
const RELEASE_MS = 30;

/** The tone of a call, for who calls and for who is called. */
export function ring(elements: () => VideoControl) {
  let wasAsked = false;

  async function allowRing(): Promise<void> {
    const question = getText(
      'conference.allowRing',
      '会议服务需要主动播放呼叫铃声，但当前浏览器不允许。\n请确定是否允许？',
    );
    const answer = await showConfirm({
      title: getText('conference.tip', '提示'),
      content: <span style={{ whiteSpace: 'pre-line' }}>{question}</span>,
    });
    if (answer !== 'enter') return;
    await elements().playRing(CONFERENCE_RING_SRC);
    setTimeout(() => void elements().pauseRing(CONFERENCE_RING_SRC), RELEASE_MS);
  }

  return {
    async playRing(): Promise<void> {
      try {
        await elements().playRing(CONFERENCE_RING_SRC);
      } catch (error) {
        log('铃声未能播放', error);
        // Pausing before the sound has begun also ends here, and is no refusal.
        const isRefused = error instanceof DOMException && error.name === 'NotAllowedError';
        if (!isRefused || wasAsked) return;
        wasAsked = true;
        await allowRing().catch((refusal: unknown) => log('铃声未获允许', refusal));
      }
    },
    pauseRing: (): Promise<void> => elements().pauseRing(CONFERENCE_RING_SRC),
  };
}
