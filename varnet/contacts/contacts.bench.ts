import type { Page } from 'playwright-core';
import { CORPORATION } from '../../server/index';
import { clientBench } from '../../test/client-bench';
import { scrollAround, timeFromAnswer, watchFrames } from '../../test/measure';

const RUNS = 5;
const LIST = '.collapse-item-active .scroll';

const row = (page: Page, name: string) =>
  page.locator('.collapse-item-active .tree-node-title', { hasText: name });

/** As if nobody had opened anything yet. */
const FORGET = `(async () => {
  const { state, action } = __zxContactsStore__;
  mobx.runInAction(() => state.contacts.contactsList.clear());
  await action.contacts.getCorpInfo({ id: '0' });
})()`;

/** Milliseconds from the answer with 5,000 people to their rows. */
async function timeToPeople(page: Page): Promise<number> {
  const open = () => row(page, '客户服务中心').click();
  return timeFromAnswer(page, open, '.tree-node-title.leaf', '李明明');
}

export default clientBench(async ({ page }) => {
  await page.locator('.im-aside').waitFor();
  await page.getByTitle('通讯录', { exact: true }).click();
  await page.locator('.collapse-title', { hasText: '华通集团' }).click();
  const people: number[] = [];
  while (people.length < RUNS) {
    people.push(await timeToPeople(page));
    if (people.length === RUNS) break;
    await row(page, '客户服务中心').click();
    await page.evaluate(FORGET);
  }
  // Whatever else works on the machine only adds to the longest frame.
  const frames: number[] = [];
  while (frames.length < 3) {
    frames.push((await watchFrames(page, () => scrollAround(page, LIST))).longestFrame);
  }
  const figure = (name: string, measured: number, yardstick: number) => ({
    name: `contacts with 50,000 people: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost: 1,
  });
  return [
    figure('a department of 5,000 after its answer', Math.min(...people), 100),
    figure('longest frame while it scrolls', Math.min(...frames), 50),
  ];
}, CORPORATION.account);
