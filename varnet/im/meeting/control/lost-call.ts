import { codeOf, isLost } from '../../../shared/answers/answer';
import { Latest } from '../../../shared/answers/latest';
import { wait } from '../../../shared/answers/wait';
import { getText } from '../../../shared/lang';
import { io, loginText } from '../../../shared/page';
import { type Rec, text } from '../../../shared/values/read';
import { store } from '../../store';
import { readParticipants } from '../../store/meetings';
import { CONFERENCE_TYPE_CREATE, USER_STATUS_OUT } from '../../store/meetings/constants';
import { type CurrentMeeting, currentMeeting } from './current';
import { sayGoodbye } from './farewell';
import { DEVICE } from './own-device';
import { running } from './running';
import { isInOtherTab } from './tabs';

/** An answer that takes longer may have got lost. */
const PATIENCE_MS = 10_000;
const MOST_LOOKS = 3;
const PAUSE_MS = 2000;

/**
 * The user is in a meeting. That may be the one he asks for: the browser repeats a request whose answer got lost.
 */
const BUSY = 10004300;

const users = new Latest(() => loginText('uid'));

const soon = <Value>(answer: Promise<Value>) => Promise.race([answer, wait(PATIENCE_MS)]);

async function isMadeHere({ room, own }: CurrentMeeting): Promise<boolean> {
  const isOwn = own?.type === CONFERENCE_TYPE_CREATE && own.dev_type === DEVICE;
  return isOwn && !(await isInOtherTab(text(room.room_id) ?? ''));
}

/** Hangs up what was made of a call after its user was told that it had failed. */
async function endLostCall(): Promise<void> {
  const counts = users.join();
  for (;;) {
    await wait(PAUSE_MS);
    await io().login.whenLoggedOn();
    if (!counts()) return;
    const { conference } = store.state;
    const found = await currentMeeting();
    const isCalling = running.isCreating && !conference.roomId;
    if (!found.isKnown || isCalling) continue;
    const roomId = text(found.room.room_id);
    const isLeft = roomId !== conference.roomId && (await isMadeHere(found));
    if (isLeft) await sayGoodbye(USER_STATUS_OUT, roomId);
    return;
  }
}

const failed = (): Rec => ({
  err_code: '-1',
  err_msg: getText('conference.error.network', '网络或服务端异常，创建会议失败。'),
});

interface Called {
  groupId: string;
  users: readonly { uid: string }[];
}

/**
 * What the server says to a call. Where its answer gets lost, the meeting that this device has made tells it: the
 * others are already called to it. `current` is where the user was found instead.
 */
export async function answerToCall(
  given: Promise<Rec>,
  called: Called,
): Promise<{ answer: Rec; current?: CurrentMeeting }> {
  const request = given.catch(failed);
  const isMeant = ({ room }: CurrentMeeting): boolean => {
    const uids = readParticipants(room.users).map(({ uid }) => uid);
    const isThere = called.users.every(({ uid }) => uids.includes(uid));
    return isThere && (text(room.group_id) ?? '0') === called.groupId;
  };
  let answer: Rec | undefined;
  for (let looks = 0; looks < MOST_LOOKS && !answer; looks += 1) {
    answer = await soon(request);
    if (answer && !isLost(answer) && codeOf(answer) !== BUSY) return { answer };
    const current = await soon(currentMeeting());
    if (!current?.isKnown) break;
    if (isMeant(current) && (await isMadeHere(current))) {
      return { answer: { err_code: '0', datas: current.room } };
    }
    if (answer && !isLost(answer)) return { answer, current };
  }
  void endLostCall();
  if (answer) return { answer };
  // The server may take it up only now.
  void request.then(endLostCall);
  return { answer: failed() };
}
