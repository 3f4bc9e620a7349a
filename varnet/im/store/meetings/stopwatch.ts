import { runInAction } from 'mobx';
import { serverTime } from '../../../shared/page';
import type { ConferenceState } from './state';

/** Counts how long the meeting runs. */
export function stopwatch(state: ConferenceState) {
  let timer: ReturnType<typeof setInterval> | undefined;
  const stop = (): void => clearInterval(timer);

  function startCountTime(): void {
    stop();
    let correction = 0;
    timer = setInterval(() => {
      if (state.startTime === 0) return;
      const passed = serverTime() - state.startTime;
      // A clock that is behind the meeting's start counts from there, and never shows less than nothing.
      if (passed < 0 && correction === 0) correction = -passed;
      runInAction(() => {
        state.durationSeconds = passed + correction;
      });
    }, 1000);
  }

  return { startCountTime, stop };
}
