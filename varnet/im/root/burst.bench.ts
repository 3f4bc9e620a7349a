/*
 * Runs the bench page in a browser and sets its results against yardsticks: the longest frame
 * during a burst, and the memory that stored messages take beside plain records. The page is
 * reloaded between the runs, so that none inherits the heap of the one before.
 */
import type { Page } from 'playwright-core';
import type { Bench } from '../../../scripts/bench';
import { openBenchPage } from '../../../scripts/bench-page';

/** Megabytes that the page holds on to. */
async function heap(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  // What is no longer reachable mustn't count.
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  await devtools.detach();
  return usedSize / 1e6;
}

const measure: Bench = async () => {
  const { browser, page, reload } = await openBenchPage('./varnet/im/root/burst.bench-page');
  const frame = await page.evaluate<number>('burst()');
  await reload();
  // The page before any run, taken off both figures so that only the messages remain.
  const empty = await heap(page);
  await page.evaluate('plain()');
  const plain = (await heap(page)) - empty;
  await reload();
  await page.evaluate('stored()');
  const stored = (await heap(page)) - empty;
  await browser.close();
  return [
    {
      name: '10,000 messages in a burst over 50 of 5,000 conversations: longest frame',
      measured: frame,
      yardstick: 50,
      unit: 'ms',
      atMost: 1,
    },
    {
      name: '100,000 messages in 5,000 conversations, beside plain records',
      measured: stored,
      yardstick: plain,
      unit: 'MB',
      atMost: 1.5,
    },
  ];
};

export default measure;
