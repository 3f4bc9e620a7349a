/*
 * Opens the benchmark page in a browser, calls its measure five times and reports the quickest
 * store run beside the quickest JSON copy.
 */
import type { Bench } from '../../../../scripts/bench';
import { openBenchPage } from '../../../../scripts/bench-page';

const ROUNDS = 5;

const bench: Bench = async () => {
  const { browser, page, reload } = await openBenchPage(
    './varnet/main/store/user-info/people.bench-page',
  );
  const runs: { store: number; json: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    runs.push(await page.evaluate('measure()'));
    // A loaded page already holds the people, and another round there would time patches instead
    // of additions.
    await reload();
  }
  await browser.close();
  // The minimum is taken because other work on the machine can only make a run slower.
  return [
    {
      name: '5,000 people into their store, one by one, beside a copy as JSON',
      measured: Math.min(...runs.map(({ store }) => store)),
      yardstick: Math.min(...runs.map(({ json }) => json)),
      unit: 'ms',
      atMost: 1.5,
    },
  ];
};

export default bench;
