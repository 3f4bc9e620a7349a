import { codeOf } from '../../../shared/answers/answer';
import { io } from '../../../shared/page';

export interface MeetingFailure {
  errCode?: string | number;
  errMsg?: string;
}

const PING_MS = 20_000;
/** After pings have failed for this long, the meeting counts as lost. */
const GRACE_MS = 120_000;
/** With these the server says that this user has no place in the room any more. */
const LOST = [10004301, 10004305, 10004307, 10004308];

/** Keeps the user's place in the room, and tells when it is lost. */
export function heartbeat() {
  /** Ends the present meeting's pings; answers to an older meeting's are ignored. */
  let stop = (): void => {};

  function heartbeatStart(
    roomId: string,
    onLost: (failure: MeetingFailure) => void = () => {},
  ): void {
    stop();
    let isOpen = true;
    let next: ReturnType<typeof setTimeout> | undefined;
    let grace: ReturnType<typeof setTimeout> | undefined;
    stop = () => {
      isOpen = false;
      clearTimeout(next);
      clearTimeout(grace);
    };

    function lose(code: number, errMsg: string): void {
      stop();
      onLost({ errCode: String(code), errMsg });
    }

    async function ping(): Promise<void> {
      const code = codeOf(await io().conference.GoPing({ room_id: roomId }));
      if (!isOpen) return;
      if (LOST.includes(code)) return lose(code, '心跳通讯失败');
      if (code === 0) {
        clearTimeout(grace);
        grace = undefined;
      } else {
        grace ??= setTimeout(() => lose(code, '心跳通讯超时'), GRACE_MS);
      }
      next = setTimeout(ping, PING_MS);
    }
    next = setTimeout(ping, PING_MS);
  }

  return { heartbeatStart, heartbeatStop: () => stop() };
}
