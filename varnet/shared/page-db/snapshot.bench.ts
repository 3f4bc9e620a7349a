import type { Browser, Page } from 'playwright-core';
import type { Bench } from '../../../scripts/bench';
import { openBenchPage } from '../../../scripts/bench-page';

/** More would let a frame pass. */
const LONGEST_MS = 16;

interface TraceEvent {
  name: string;
  cat: string;
  pid: number;
  tid: number;
  /** Microseconds of work, which other programs on the machine don't lengthen. */
  tdur?: number;
  args: { name?: string };
}

async function longestTask(browser: Browser, page: Page, run: () => Promise<void>) {
  await browser.startTracing(page, {
    categories: ['toplevel', 'disabled-by-default-devtools.timeline'],
  });
  await run();
  const trace = JSON.parse(String(await browser.stopTracing())) as { traceEvents: TraceEvent[] };
  const mains = new Set(
    trace.traceEvents
      .filter(({ name, args }) => name === 'thread_name' && args.name === 'CrRendererMain')
      .map(({ pid, tid }) => `${pid} ${tid}`),
  );
  const tasks = trace.traceEvents.filter(
    ({ name, pid, tid }) => name.endsWith('RunTask') && mains.has(`${pid} ${tid}`),
  );
  return Math.max(...tasks.map(({ tdur = 0 }) => tdur)) / 1000;
}

const bench: Bench = async () => {
  const { browser, page, reload } = await openBenchPage(
    './varnet/shared/page-db/snapshot.bench-page',
  );
  await page.evaluate('fill()');
  const writing = await longestTask(browser, page, () => page.evaluate<void>('write()'));
  await reload();
  const reading = await longestTask(browser, page, () => page.evaluate<void>('read()'));
  await browser.close();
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
