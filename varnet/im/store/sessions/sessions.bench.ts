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

const bench: Bench = async () => {
  const { browser, page } = await openBenchPage('./varnet/im/store/sessions/sessions.bench-page');
  const { list, single, burst } = await page.evaluate<Measured>('measure()');
  await browser.close();
  const figure = (name: string, measured: number, yardstick: number) => ({
    ...{ name: `5,000 conversations: ${name}`, measured, yardstick, unit: 'ms', atMost: 1 },
  });
  return [
    figure('first rows after the answer', list, 100),
    figure('one new message', single, 3),
    figure('200 new messages in a frame', burst, 16),
  ];
};

export default bench;
