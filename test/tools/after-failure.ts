import { afterEach } from 'vitest';
import { closeNewest, sharedPages } from './layers';

const MOST_LAYERS = 10;

/** A dialog that a failed test leaves open would cover whatever the next ones click. */
afterEach(async ({ task }) => {
  if (task.result?.state !== 'fail') return;
  for (const page of sharedPages) {
    for (let closed = 0; closed < MOST_LAYERS; closed += 1) {
      // A page that the test has closed has nothing open.
      const open = await closeNewest(page).catch(() => 0);
      if (open === 0) break;
    }
  }
});
