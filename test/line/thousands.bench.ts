/*
 * Measures the longest task in the page when a conversation with a crowd is opened, and when each
 * of four lists of its people appears. The groups are opened first, and the lists then belong to
 * the one opened last, so this order matters. Each step keeps the smallest of several longest
 * tasks, and the result sets it beside a yardstick in milliseconds.
 */
import { CORPORATION } from '../../server/index';
import { clientBench } from '../tools/client-bench';
import { addCrowds, CROWD } from '../tools/crowd';
import type { UnwatchedPage } from '../tools/unwatched-page';

const RUNS = 3;

/**
 * As long as the group is unknown the optional chaining gives undefined, and `undefined >= n` is
 * false, so the wait simply goes on.
 */
const KNOWN = (id: string) =>
  `__zxImStore__.state.group.groupMembers.get('${id}')?.length >= ${CROWD}`;

/** Waits until nothing is left to do of what was begun. */
const SETTLE_MS = 500;

/** The longest pause of the calmest run: whatever else works on the machine only adds to it. */
async function pauseOf(
  page: UnwatchedPage,
  { open, shown, close }: { open(): Promise<void>; shown: string; close(): Promise<void> },
): Promise<number> {
  const pauses: number[] = [];
  while (pauses.length < RUNS) {
    const pause = await page.longestTask(async () => {
      await open();
      await page.until(`document.querySelector('${shown}')`);
      // This pause belongs to the measured part, so work that follows the first drawn row counts
      // too.
      await page.pause(SETTLE_MS);
    });
    pauses.push(pause);
    await close();
    // If the old list were still there, the next round would find its rows at once and measure
    // nothing.
    await page.until(`!document.querySelector('${shown}')`);
  }
  return Math.min(...pauses);
}

/**
 * A group can be opened for the first time just once, so each run takes another group.
 */
async function openGroups(page: UnwatchedPage, ids: readonly string[]): Promise<number> {
  const pauses: number[] = [];
  for (const id of ids) {
    const pause = await page.longestTask(async () => {
      await page.click(`[data-sid="${id}"]`);
      await page.until(KNOWN(id));
      await page.pause(SETTLE_MS);
    });
    pauses.push(pause);
  }
  return Math.min(...pauses);
}

export default clientBench(async ({ server, unwatched }) => {
  const { ids } = addCrowds(server.world, RUNS);
  const page = await unwatched();
  const figure = (name: string, measured: number, yardstick: number) => ({
    name: `5,000 people in a group: longest pause, ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost: 1,
  });
  const opened = await openGroups(page, ids);

  const esc = () => page.press('Escape', 27);
  const mention = await pauseOf(page, {
    async open() {
      await page.click('.msg-rich-text-inner');
      await page.type('@');
    },
    shown: '.at-menu-item',
    async close() {
      await esc();
      // Takes back the typed “@”, so that each round types it into the same text.
      await page.press('Backspace', 8);
    },
  });
  const notice = await pauseOf(page, {
    open: () => page.click('[title="强通知"]'),
    shown: '.call-users li',
    close: esc,
  });
  const members = await pauseOf(page, {
    open: () => page.click('[title="群设置"]'),
    shown: '.setting-group-detail-member-item',
    close: esc,
  });
  const readers = await pauseOf(page, {
    open: () => page.click('button.unread'),
    shown: '.read-list li',
    close: esc,
  });
  return [
    figure('first opening', opened, 50),
    figure('“@”', mention, 20),
    figure('receivers of a strong notice', notice, 20),
    figure('members in the settings', members, 20),
    figure('readers of a message', readers, 20),
  ];
}, CORPORATION.account);
