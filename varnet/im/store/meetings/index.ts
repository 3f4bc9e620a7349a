/*
 * Gathers the operations on the one meeting that `state` holds: local changes, requests to the
 * server, pings, the stopwatch and the removal of people who are out. They share that state
 * object, and the removal watches its list, so a change of `users` from any side can start or
 * cancel a removal. `init` has to run before people are removed by themselves, since it starts
 * that watch.
 */
import { action } from 'mobx';
import { heartbeat } from './heartbeat';
import { mergeConferenceUsers } from './participants';
import { removal } from './removal';
import { meetingRequests } from './requests';
import { type ConferenceState, type Meeting, NO_MEETING, type Participant } from './state';
import { stopwatch } from './stopwatch';

export type { MeetingFailure } from './heartbeat';
export { mergeConferenceUsers, readParticipants, readPerson } from './participants';
export type { StatusReport } from './requests';
export { ConferenceState, type MeetingPerson, type Participant } from './state';

/** Fields of the meeting. `users` are merged into the list that is held, `newUsers` replace it. */
export type MeetingChange = Partial<Meeting & { newUsers: readonly Participant[] }>;

/** Everything that changes the meeting, whoever asks for it. */
export function conferenceActions({ conference: state }: { conference: ConferenceState }) {
  const clock = stopwatch(state);
  const removing = removal(state);

  function updateState<Name extends keyof MeetingChange>(
    name: Name,
    value: MeetingChange[Name],
  ): void;
  function updateState(changes: MeetingChange): void;
  function updateState(given: keyof MeetingChange | MeetingChange, value?: unknown): void {
    const changes: MeetingChange = typeof given === 'string' ? { [given]: value } : given;
    // Applied in the given order: `users` are merged by the `roomId` before them.
    for (const [name, next] of Object.entries(changes)) {
      if (name === 'users') {
        // With `roomId` "8", an incoming person whose `room_id` is "8" keeps the held fields that
        // the update leaves out. One with another `room_id`, or none, gets the status "101", so
        // callers must supply the room.
        state.users = mergeConferenceUsers(state.users, changes.users ?? [], state.roomId);
      } else {
        Object.assign(state, { [name === 'newUsers' ? 'users' : name]: next });
      }
    }
  }
  const update = action('更新本地数据', updateState);

  // The watch and its timers end before the fields are reset; a removal still pending would
  // otherwise run against the emptied meeting and close the window.
  const destroy = action('数据销毁', (): void => {
    clock.stop();
    removing.unwatchAutoRemove();
    Object.assign(state, NO_MEETING);
    // The next meeting of the page needs it too.
    removing.watchAutoRemove();
  });

  return {
    init: destroy,
    destroy,
    updateState: update,
    updateMemberStatus: action(
      '更新本地参会者数据状态',
      (fields: Partial<Participant> & { uid: string }): void => {
        // Changes only a person already listed; an unknown `uid` adds nobody. Unlike a merge, it
        // doesn't compare rooms.
        state.users = state.users.map((user) =>
          user.uid === fields.uid ? { ...user, ...fields } : user,
        );
      },
    ),
    startCountTime: action('开始计算时间', clock.startCountTime),
    ...meetingRequests(state, {
      expect: removing.expectAgain,
      // People already removed are filtered out before the merge, which would otherwise add them
      // again as new entries.
      merge: (users) => update('users', removing.withoutGone(users)),
    }),
    ...heartbeat(),
    ...removing,
  };
}

export type ConferenceActions = ReturnType<typeof conferenceActions>;
