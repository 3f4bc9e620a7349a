/*
 * Measures the longest task that blocks the page while snapshots are written, then while they are
 * read, and holds both against the length of a frame. The page's own functions do the work, called
 * by name.
 */
import type { Bench } from '../../../scripts/bench';
import { openBenchPage } from '../../../scripts/bench-page';
import { longestTask } from '../../../test/tools/measure';

/** More would let a frame pass. */
const LONGEST_MS = 16;

const bench: Bench = async () => {
  const { browser, page, reload } = await openBenchPage(
    './varnet/shared/page-db/snapshot.bench-page',
  );
  await page.evaluate('fill()');
  const writing = await longestTask(page, () => page.evaluate<void>('write()'));
  // Empties the stores but not the database, so `read()` must fetch everything.
  await reload();
  const reading = await longestTask(page, () => page.evaluate<void>('read()'));
  await browser.close();
  // 300 conversations of 20 messages each make the 6,000.
  const what = '5,000 people and 6,000 messages';
  return [
    {
      name: `longest task while ${what} are kept`,
      measured: writing,
      yardstick: LONGEST_MS,
      unit: 'ms',
      atMost: 1,
    },
    {
      name: `longest task while ${what} are read`,
      measured: reading,
      yardstick: LONGEST_MS,
      unit: 'ms',
      atMost: 1,
    },
  ];
};

export default bench;
