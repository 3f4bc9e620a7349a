import type { Page } from 'playwright-core';
import { CORPORATION } from '../../../server/index';
import { clientBench } from '../../../test/client-bench';
import {
  median,
  scrollAround,
  timeFromAnswer,
  timeToElement,
  watchFrames,
} from '../../../test/measure';

const RUNS = 5;
const LIST = '.tree-children-box';

/** A picker in which departments can be ticked. */
const OPEN = `(() => {
  const { Tree, ShowDom } = KVcomponent;
  const host = new ShowDom();
  const props = { io: __mainIo__, visible: true, rdom: host, init: [{ key: '0' }], max: 0, defAvatar: 'img/x.png' };
  host.init(React.createElement(Tree.WebIm, props));
  window.closePicker = () => host.remove();
})()`;

const row = (page: Page, name: string) => page.locator('.tree-children-info', { hasText: name });

/** Milliseconds from the answer with 5,000 people to their rows. */
async function timeToPeople(page: Page): Promise<number> {
  await page.evaluate(OPEN);
  await row(page, '客户服务中心').waitFor();
  const open = () => row(page, '客户服务中心').click();
  return timeFromAnswer(page, open, '.layer-2', '李明明');
}

/** Ticks the department, unticks one of its people so that the others stand for themselves, and goes on. */
async function tick(page: Page): Promise<void> {
  const press = async (name: string) => {
    await row(page, name).locator('.tree-checkbox').click();
    await page.waitForTimeout(50);
  };
  for (const name of ['客户服务中心', '李明明', '李明明', '客户服务中心']) await press(name);
}

/** The longest frame of the calmest run: whatever else works on the machine only adds to it. */
async function longestFrame(page: Page, act: () => Promise<unknown>): Promise<number> {
  const runs: number[] = [];
  while (runs.length < 3) runs.push((await watchFrames(page, act)).longestFrame);
  return Math.min(...runs);
}

/** Milliseconds from the last key to the person, of which half a second is the pause for typing on. */
async function timeToFind(page: Page, words: string): Promise<number> {
  const field = page.locator('.kv-tree-search input');
  await field.fill('');
  return timeToElement(page, () => field.fill(words), '.type-large', '王晓明');
}

export default clientBench(async ({ page }) => {
  await page.waitForFunction('window.KVcomponent?.Tree.WebIm');
  const people: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    people.push(await timeToPeople(page));
    if (run < RUNS - 1) await page.evaluate('closePicker()');
  }
  const scrolling = await longestFrame(page, () => scrollAround(page, LIST));
  const ticking = await longestFrame(page, () => tick(page));
  const found: number[] = [];
  for (const words of ['王晓明', 'wangxiaoming', 'wxm']) found.push(await timeToFind(page, words));
  const figure = (name: string, measured: number, yardstick: number) => ({
    name: `picker with 50,000 people: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost: 1,
  });
  return [
    figure('a department of 5,000 after its answer', Math.min(...people), 100),
    figure('longest frame while it scrolls', scrolling, 50),
    figure('longest frame while it is ticked', ticking, 50),
    figure('somebody by name, reading or initials', median(found), 1000),
  ];
}, CORPORATION.account);
