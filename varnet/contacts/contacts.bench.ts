/*
 * Measures the contacts list of a large corporation in two passes. The first opens a department on
 * the watched page and scrolls its list, noting the longest frame. The second opens the same
 * department on an unwatched page and takes the time until people show, the time of the answer and
 * the longest pause.
 */
import { CORPORATION } from '../../server/index';
import { clientBench } from '../../test/tools/client-bench';
import { scrollAround, watchFrames } from '../../test/tools/measure';
import { openingPeople } from '../../test/tools/opening-people';
import type { UnwatchedPage } from '../../test/tools/unwatched-page';

const LIST = '.collapse-item-active .scroll';
const ROW = '.collapse-item-active .tree-node-title';
const DEPT = '客户服务中心';
const SOMEBODY = '李明明';

/** As if nobody had opened anything yet. */
const FORGET = `(async () => {
  const { state, action } = __zxContactsStore__;
  mobx.runInAction(() => state.contacts.contactsList.clear());
  await action.contacts.getCorpInfo({ id: '0' });
})()`;

async function openDepartment(page: UnwatchedPage) {
  await page.click('[title="通讯录"]');
  await page.click('.collapse-title', '华通集团');
  const open = () => page.click(ROW, DEPT);
  return openingPeople(page, {
    open,
    person: `${ROW}.leaf`,
    name: SOMEBODY,
    // Clicks the department once more, then empties the stored contacts and gets the top level
    // again, so that the next opening has to ask for its people.
    async forget() {
      await open();
      await page.evaluate(FORGET);
    },
  });
}

export default clientBench(async ({ page, unwatched }) => {
  await page.locator('.im-aside').waitFor();
  await page.getByTitle('通讯录', { exact: true }).click();
  await page.locator('.collapse-title', { hasText: '华通集团' }).click();
  await page.locator(ROW, { hasText: DEPT }).click();
  await page.locator(`${ROW}.leaf`, { hasText: SOMEBODY }).first().waitFor();
  const frames: number[] = [];
  // Of three scrolls the smallest longest frame counts, so a single stall from elsewhere doesn't
  // decide the figure.
  while (frames.length < 3) {
    frames.push((await watchFrames(page, () => scrollAround(page, LIST))).longestFrame);
  }
  const { shown, answered, pause } = await openDepartment(await unwatched());
  const figure = (name: string, measured: number, yardstick: number, atMost = 1) => ({
    name: `contacts with 50,000 people: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost,
  });
  return [
    figure('click to a department of 5,000, beside its answer', shown, answered, 1.5),
    figure('longest pause until then', pause, 50),
    figure('longest frame while it scrolls', Math.min(...frames), 50),
  ];
}, CORPORATION.account);
