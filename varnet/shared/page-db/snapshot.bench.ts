import { type Browser, chromium, type Page } from 'playwright-core';
import type { Bench } from '../../../scripts/bench';
import { findBrowser } from '../../../scripts/browser';
import { compile } from '../../../scripts/build/bundle';

const ADDRESS = 'https://page.test/';
/** More would let a frame pass. */
const LONGEST_MS = 16;

interface TraceEvent {
  name: string;
  cat: string;
  pid: number;
  tid: number;
  dur?: number;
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
  return Math.max(...tasks.map(({ dur = 0 }) => dur)) / 1000;
}

const bench: Bench = async () => {
  const script = "import './varnet/shared/page-db/snapshot.bench-page'";
  const { outputFiles } = await compile({
    to: 'out/bench',
    script,
    options: { define: { 'process.env.NODE_ENV': '"production"' } },
  });
  const code = outputFiles.find(({ path }) => path.endsWith('.js'))?.text ?? '';
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const page = await browser.newPage();
  await page.route(`${ADDRESS}**`, (route) =>
    route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }),
  );
  const open = async () => {
    await page.goto(ADDRESS);
    await page.addScriptTag({ content: code });
  };
  await open();
  await page.evaluate('fill()');
  const writing = await longestTask(browser, page, () => page.evaluate<void>('write()'));
  await open();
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
