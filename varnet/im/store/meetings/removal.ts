import { autorun, runInAction } from 'mobx';
import { isAbove, USER_STATUS_CONFLICTED, USER_STATUS_UNDERWAY } from './constants';
import { mainModalCloseEvent } from './events';
import type { ConferenceState, Participant } from './state';
import { getCurrUid } from './talk';
import { outcomeOfUnanswered } from './unanswered';

declare global {
  /** Set to true, it logs on the console why participants are removed. */
  var _rmUserLogOpen: boolean | undefined;
}

/** A person who comes back within this time never left. */
const GONE_AFTER_MS = 3000;

function log(...what: unknown[]): void {
  if (globalThis._rmUserLogOpen) console.log('[会议成员移除]', ...what);
}

/** Takes people off the list who are out of the meeting, and ends a meeting that nobody else is in. */
export function removal(state: ConferenceState) {
  const timers = new Map<string, ReturnType<typeof setTimeout>>();
  /** People who were removed and haven't come back, each with the last status. */
  const gone = new Map<string, string | undefined>();
  let stopWatching: (() => void) | undefined;

  function clearRemoveTimer(uid: string): void {
    if (timers.has(uid)) log('取消', uid);
    clearTimeout(timers.get(uid));
    timers.delete(uid);
  }

  function remove(uid: string): void {
    timers.delete(uid);
    gone.set(uid, state.users.find((user) => user.uid === uid)?.status);
    log('移除', uid);
    runInAction(() => {
      state.users = state.users.filter((user) => user.uid !== uid);
      if (state.speakerUid !== uid) return;
      state.speakerUid = getCurrUid();
      state.speakerUidLock = false;
    });
    if (state.users.length > 1) return;
    const outcome = outcomeOfUnanswered(state, [...gone.values()]);
    if (outcome) {
      runInAction(() => {
        state.conferenceStatus = outcome;
      });
    }
    mainModalCloseEvent.emit();
  }

  function judge({ uid, status }: Participant): void {
    const isOut = isAbove(status, USER_STATUS_UNDERWAY);
    if (!isOut) {
      clearRemoveTimer(uid);
      gone.delete(uid);
    }
    if (!isOut || timers.has(uid)) return;
    log('等待移除', uid, status);
    timers.set(
      uid,
      setTimeout(() => remove(uid), GONE_AFTER_MS),
    );
  }

  /** Changes the status in the same action as the list, so that nobody sees one without the other. */
  const isInOtherRoom = ({ room_id, status }: Participant): boolean =>
    Boolean(room_id && state.roomId) &&
    room_id !== state.roomId &&
    status !== USER_STATUS_CONFLICTED;

  function look(): void {
    const { users } = state;
    if (users.some(isInOtherRoom)) {
      runInAction(() => {
        state.users = users.map((user) =>
          isInOtherRoom(user) ? { ...user, status: USER_STATUS_CONFLICTED } : user,
        );
      });
      return;
    }
    users.forEach(judge);
    const present = new Set(users.map(({ uid }) => uid));
    for (const uid of timers.keys()) if (!present.has(uid)) clearRemoveTimer(uid);
  }

  function unwatchAutoRemove(): void {
    stopWatching?.();
    stopWatching = undefined;
    for (const uid of timers.keys()) clearRemoveTimer(uid);
    gone.clear();
  }

  const isAway = ({ room_id, status }: Participant): boolean =>
    room_id !== state.roomId || isAbove(status, USER_STATUS_UNDERWAY);

  return {
    watchAutoRemove(): void {
      unwatchAutoRemove();
      stopWatching = autorun(look);
    },
    unwatchAutoRemove,
    clearRemoveTimer,
    /** Leaves out people who left before: the server lists them again with each change. */
    withoutGone(users: readonly Participant[]): Participant[] {
      return users.filter((user) => !gone.has(user.uid) || !isAway(user));
    },
    /** People who are called again are shown again, even if only as busy. */
    expectAgain(uids: readonly string[]): void {
      for (const uid of uids) gone.delete(uid);
    },
  };
}
