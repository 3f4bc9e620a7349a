import type { Bench } from '../../../../scripts/bench';
import { openBenchPage } from '../../../../scripts/bench-page';

interface Measured {
  /** From the server's answer to the rows that are in sight. */
  list: number;
  /** One new message, with what the list and the badge then read. */
  single: number;
  /** 200 messages over 50 conversations, as a burst brings them for one frame. */
  burst: number;
}

/** Each in a new page, since only the first list of a page is as slow as the user's. */
const RUNS = 5;

const measure: Bench = async () => {
  const bench = await openBenchPage('./varnet/im/store/sessions/sessions.bench-page');
  const runs: Measured[] = [];
  while (runs.length < RUNS) {
    runs.push(await bench.page.evaluate<Measured>('measure()'));
    await bench.reload();
  }
  await bench.browser.close();
  // Whatever else runs on the machine only adds to them.
  const best = (name: keyof Measured): number => Math.min(...runs.map((run) => run[name]));
  const figure = (name: string, measured: number, yardstick: number) => ({
    name: `5,000 conversations: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost: 1,
  });
  return [
    figure('first rows after the answer', best('list'), 100),
    figure('one new message', best('single'), 3),
    figure('200 new messages in a frame', best('burst'), 16),
  ];
};

export default measure;
