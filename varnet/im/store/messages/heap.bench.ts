/*
 * Compares the heap that 100,000 messages take in the store with that of the same messages as
 * plain records, each less the heap of the page before it was filled.
 */
import type { Bench } from '../../../../scripts/bench';
import { openBenchPage } from '../../../../scripts/bench-page';
import { heapOf } from '../../../../test/tools/measure';

const measure: Bench = async () => {
  const { browser, page, reload } = await openBenchPage(
    './varnet/im/store/messages/heap.bench-page',
  );
  // The first measurement clears away what loading the scripts has left.
  await heapOf(page);
  const empty = await heapOf(page);
  await page.evaluate('plain()');
  const plain = (await heapOf(page)) - empty;
  // The plain records hang on the window and would otherwise count towards the store as well.
  await reload();
  await page.evaluate('stored()');
  const stored = (await heapOf(page)) - empty;
  await browser.close();
  return [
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
