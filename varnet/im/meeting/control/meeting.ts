import { store } from '../../store';
import type { MeetingChange } from '../../store/meetings';
import { USER_STATUS_OUT } from '../../store/meetings/constants';
import { inviterModalCloseEvent, selectUserCloseEvent } from '../../store/meetings/events';
import { getCurrUid } from '../../store/meetings/talk';
import { sayGoodbye } from './farewell';
import { conferenceStatusToHangup, sendTips } from './outcome';
import { running } from './running';
import { meetingScreens } from './screens';
import { holdMeeting } from './tabs';

/** Holds a meeting from its window's opening to the record of it in the conversation. */
export async function startConference(
  overrides: MeetingChange = {},
  takesKeys = true,
): Promise<void> {
  const { updateState, destroy } = store.action.conference;
  inviterModalCloseEvent.emit();
  updateState({
    isStart: true,
    receive: true,
    startTime: 0,
    speakerUid: getCurrUid(),
    speakerUidLock: false,
    roomStatus: '0',
    durationSeconds: 0,
    ...overrides,
  });
  running.isWindowOpen = true;
  const letGo = holdMeeting(store.state.conference.roomId);
  selectUserCloseEvent.emit();
  await meetingScreens().ConferenceMain(takesKeys);
  running.isWindowOpen = false;
  selectUserCloseEvent.emit();
  conferenceStatusToHangup();
  // Before the reset, which forgets all that it tells.
  sendTips();
  updateState('isStart', false);
  await sayGoodbye(USER_STATUS_OUT);
  letGo();
  destroy();
}
