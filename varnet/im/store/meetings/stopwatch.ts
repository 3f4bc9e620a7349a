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
      // If the clock here is behind the meeting's start, counting begins at the first look and
      // never shows less than 0.
      if (passed < 0 && correction === 0) correction = -passed;
      runInAction(() => {
        state.durationSeconds = passed + correction;
      });
    }, 1000);
  }

  return { startCountTime, stop };
}
