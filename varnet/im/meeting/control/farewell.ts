import { isLost } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import { io, loginText } from '../../../shared/page';
import { record } from '../../../shared/values/read';
import { store } from '../../store';
import { readParticipants, type StatusReport } from '../../store/meetings';
import {
  USER_STATUS_CONNECTION,
  USER_STATUS_OUT,
  USER_STATUS_REFUSE,
} from '../../store/meetings/constants';
import { getCurrUid } from '../../store/meetings/talk';
import { log } from './log';
import { DEVICE } from './own-device';
import { isInOtherTab } from './tabs';

/** Whoever ends something doesn't wait longer than this for a server that doesn't answer. */
const FAREWELL_MS = 3000;
const PAUSE_MS = 5000;

export async function atMost(work: Promise<unknown>): Promise<void> {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const enough = new Promise((resolve) => {
    timer = setTimeout(resolve, FAREWELL_MS);
  });
  await Promise.race([work.catch((error: unknown) => log('退出会议', error)), enough]);
  clearTimeout(timer);
}

/** The last status that the server hasn't confirmed. */
let unheard: StatusReport | undefined;
const users = new Latest(() => loginText('uid'));

async function tell(word: StatusReport): Promise<void> {
  const counts = users.join();
  unheard = word;
  const answer = await store.action.conference.updateStatus(word);
  if (unheard !== word) return;
  if (!isLost(answer)) {
    unheard = undefined;
    return;
  }
  // The line needn't have been broken, and then nobody hears that it is back.
  void wait(PAUSE_MS).then(async () => {
    await io().login.whenLoggedOn();
    if (counts()) await repeatGoodbye();
  });
}

/** Tells the server that the user has refused or left. */
export const sayGoodbye = (status: string, roomId = store.state.conference.roomId): Promise<void> =>
  atMost(tell({ roomId, status }));

/** Before a logout: afterwards the server hears nothing, and the others would wait for the user. */
export async function leaveMeeting(): Promise<void> {
  if (store.state.conference.isStart) await sayGoodbye(USER_STATUS_OUT);
}

/**
 * Whether the server still waits for the word. Otherwise it would throw the user out of the meeting on another of his
 * devices, or take back what he has answered there.
 */
async function isDue({ roomId, status }: StatusReport, room: unknown): Promise<boolean> {
  const own = readParticipants(record(room).users).find(({ uid }) => uid === getCurrUid());
  if (!own) return true;
  if (status === USER_STATUS_REFUSE) return own.status === USER_STATUS_CONNECTION;
  return own.dev_type === DEVICE && !(await isInOtherTab(roomId ?? ''));
}

async function repeat(word: StatusReport): Promise<void> {
  const { roomId } = word;
  const { getRoomInfo } = store.action.conference;
  const { errCode, datas } = await getRoomInfo({ roomId: roomId ?? '' });
  // The next time asks again.
  if (isLost({ err_code: errCode })) return;
  const isAwaited = errCode === '0' && (await isDue(word, datas));
  if (unheard !== word || roomId === store.state.conference.roomId) return;
  if (isAwaited) await tell(word);
  else unheard = undefined;
}

/**
 * Repeats a goodbye that a broken line has swallowed: the others would go on ringing or waiting for
 * the user.
 */
export async function repeatGoodbye(): Promise<void> {
  if (unheard && unheard.roomId !== store.state.conference.roomId) await atMost(repeat(unheard));
}
