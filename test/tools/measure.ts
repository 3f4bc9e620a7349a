import type { CDPSession, Page } from 'playwright-core';

/** In the page: the time from the first key or click, or else from now, to the frame that shows it. */
export const UNTIL_SHOWN = `([selector, words]) => {
  let start = performance.now();
  const hear = ({ timeStamp }) => {
    start = timeStamp;
    for (const type of ['keydown', 'pointerdown']) removeEventListener(type, hear, true);
  };
  for (const type of ['keydown', 'pointerdown']) addEventListener(type, hear, true);
  const isThere = () =>
    [...document.querySelectorAll(selector)].some(({ textContent }) => textContent.includes(words));
  // What a frame's first callback posts arrives when the frame is drawn.
  const { port1, port2 } = new MessageChannel();
  const shown = new Promise((resolve, reject) => {
    const end = performance.now() + 30_000;
    const look = () => requestAnimationFrame(() => port2.postMessage(0));
    port1.onmessage = () => {
      const now = performance.now();
      if (isThere()) resolve(now - start);
      else if (now < end) look();
      else reject(new Error('never shown: ' + selector));
    };
    look();
  });
  shown.catch(() => {}); // told to whoever asks for it
  return { shown };
}`;

/**
 * Milliseconds until an element that holds `words` is on the screen: from the first key or click of
 * `act` as the page hears it, or from the call where there is none. The element must be new.
 */
export async function timeToElement(
  page: Page,
  act: () => Promise<unknown>,
  selector: string,
  words = '',
): Promise<number> {
  const watch = await page.evaluateHandle<{ shown: Promise<number> }>(
    `(${UNTIL_SHOWN})(${JSON.stringify([selector, words])})`,
  );
  await act();
  return watch.evaluate(({ shown }) => shown);
}

/** What somebody sees of a page at work, in milliseconds. */
interface Smoothness {
  /** The longest time that the screen stood still. */
  longestFrame: number;
  /** How many frames took more than 50 ms. */
  longFrames: number;
  frames: number;
  /** The longest wait of a key or click for the frame that follows it; 0 for less than 16 ms. */
  slowestInput: number;
}

const WATCH_FRAMES = `(() => {
  const gaps = [];
  const inputs = [0];
  let last;
  let isOver = false;
  const observer = new PerformanceObserver((list) => {
    for (const { duration } of list.getEntries()) inputs.push(duration);
  });
  observer.observe({ type: 'event', durationThreshold: 16 });
  const frame = () => {
    // The time that the callback is given may lie before what held it up.
    const now = performance.now();
    if (last !== undefined) gaps.push(now - last);
    last = now;
    if (!isOver) requestAnimationFrame(frame);
  };
  requestAnimationFrame(frame);
  const nextFrame = () => new Promise((resolve) => requestAnimationFrame(resolve));
  return {
    async end() {
      // What was done last is seen in the next frame, and reported after it.
      for (let count = 0; count < 3; count += 1) await nextFrame();
      isOver = true;
      observer.disconnect();
      return {
        longestFrame: Math.max(...gaps),
        longFrames: gaps.filter((gap) => gap > 50).length,
        frames: gaps.length,
        slowestInput: Math.max(...inputs),
      };
    },
  };
})()`;

/** Watches the frames of a page, and how soon it follows keys and clicks, while `act` runs. */
export async function watchFrames(page: Page, act: () => Promise<unknown>): Promise<Smoothness> {
  const watch = await page.evaluateHandle<{ end(): Promise<Smoothness> }>(WATCH_FRAMES);
  await act();
  return watch.evaluate((frames) => frames.end());
}

/**
 * Nothing may hold up the page for longer. On a machine that has much else to do, the same work takes up to two and
 * a half times as long on the processor: alone it should stay below 150.
 */
export const LONGEST_PAUSE_MS = 500;

/** What a trace tells of one piece of work; the times in microseconds. */
interface Traced {
  name: string;
  pid: number;
  tid: number;
  /** What the processor spent on it: other programs take their time, and none of this. */
  tdur?: number;
  args?: { data?: { message?: string } };
}

const TRACED = ['devtools.timeline', 'disabled-by-default-devtools.timeline'];
const MARK = 'the page that is traced';

/**
 * Milliseconds of the longest piece of work of a page while `act` runs: so long it does nothing else. Counted
 * is the time on the processor, which is the same on a busy machine.
 */
export async function longestTask(page: Page, act: () => Promise<unknown>): Promise<number> {
  const devtools = await page.context().browser()?.newBrowserCDPSession();
  if (!devtools) throw new Error('a page without a browser');
  const evaluate = (script: string) => page.evaluate(script);
  return traceTasks(devtools, evaluate, act).finally(() => devtools.detach());
}

/** The same for any page that runs scripts, by way of a session of its browser. */
export async function traceTasks(
  devtools: CDPSession,
  evaluate: (script: string) => Promise<unknown>,
  act: () => Promise<unknown>,
): Promise<number> {
  const traced: Traced[] = [];
  const collect = ({ value }: { value: object[] }) => traced.push(...(value as Traced[]));
  devtools.on('Tracing.dataCollected', collect);
  const traceConfig = { includedCategories: TRACED, traceBufferSizeInKb: 1_000_000 };
  await devtools.send('Tracing.start', { traceConfig });
  const mark = `console.timeStamp(${JSON.stringify(MARK)})`;
  try {
    await evaluate(mark);
    await act();
    await evaluate(mark);
  } finally {
    const over = new Promise((resolve) => devtools.once('Tracing.tracingComplete', resolve));
    await devtools.send('Tracing.end');
    await over;
    devtools.off('Tracing.dataCollected', collect);
  }
  const marks = traced.filter(({ args }) => args?.data?.message === MARK);
  const isOfPage = ({ pid, tid }: Traced) =>
    marks.some((one) => one.pid === pid && one.tid === tid);
  const tasks = traced.filter((event) => event.name === 'RunTask' && isOfPage(event));
  if (tasks.length === 0) throw new Error('nothing was traced');
  return tasks.reduce((most, { tdur = 0 }) => Math.max(most, tdur), 0) / 1000;
}

/** Megabytes that the page's scripts hold on to. */
export async function heapOf(page: Page): Promise<number> {
  const devtools = await page.context().newCDPSession(page);
  await devtools.send('HeapProfiler.collectGarbage');
  const { usedSize } = await devtools.send('Runtime.getHeapUsage');
  await devtools.detach();
  return usedSize / 1e6;
}

export const median = (values: readonly number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

/** In the page: how long each key took until the frame that shows its letter was drawn. */
export const WATCH_KEYS = `(() => {
  const times = [];
  const { port1, port2 } = new MessageChannel();
  port1.onmessage = ({ data }) => times.push(performance.now() - data);
  addEventListener('keydown', ({ timeStamp }) => {
    requestAnimationFrame(() => port2.postMessage(timeStamp));
  }, true);
  return times;
})()`;

/** Turns the wheel, drags the scroll bar, and goes back to the beginning. */
export async function scrollAround(page: Page, selector: string): Promise<void> {
  await page.hover(selector);
  const scrollTo = (part: number) =>
    page.evaluate(`{
      const area = document.querySelector('${selector}');
      area.scrollTop = area.scrollHeight * ${part};
    }`);
  for (let turn = 0; turn < 60; turn += 1) await page.mouse.wheel(0, 300);
  for (let part = 1; part <= 20; part += 1) {
    await scrollTo(part / 20);
    await page.waitForTimeout(30);
  }
  await scrollTo(0);
}
