/*
 * Measures in a browser how quickly a picker with a very large organisation responds. One page
 * serves for scrolling, ticking and searching, in this order and in the same open picker. A
 * second, unwatched page then times the opening of a department. The results go back as figures in
 * milliseconds, each beside a yardstick.
 */
import type { Page } from 'playwright-core';
import { CORPORATION } from '../../../server/index';
import { clientBench } from '../../../test/tools/client-bench';
import { median, scrollAround, timeToElement, watchFrames } from '../../../test/tools/measure';
import { openingPeople } from '../../../test/tools/opening-people';
import type { UnwatchedPage } from '../../../test/tools/unwatched-page';

const LIST = '.tree-children-box';
const DEPT = '客户服务中心';
const SOMEBODY = '李明明';

/** A picker in which departments can be ticked. */
const OPEN = `(() => {
  const { Tree, ShowDom } = KVcomponent;
  const host = new ShowDom();
  const props = { io: __mainIo__, visible: true, rdom: host, init: [{ key: '0' }], max: 0, defAvatar: 'img/x.png' };
  host.init(React.createElement(Tree.WebIm, props));
  window.closePicker = () => host.remove();
})()`;

const row = (page: Page, name: string) => page.locator('.tree-children-info', { hasText: name });

async function openDepartment(page: UnwatchedPage) {
  await page.until('window.KVcomponent?.Tree.WebIm');
  await page.evaluate(`void ${OPEN}`);
  return openingPeople(page, {
    open: () => page.click('.tree-children-info', DEPT),
    person: '.layer-2',
    name: SOMEBODY,
    // Closes the picker and opens a new one, in which the department is closed again.
    // `closePicker` was set by the opening before, so it has to run first.
    forget: () => page.evaluate(`void (closePicker(), ${OPEN})`),
  });
}

/** Ticks the department, unticks one of its people so that the others stand for themselves, and goes on. */
async function tick(page: Page): Promise<void> {
  const press = async (name: string) => {
    await row(page, name).locator('.tree-checkbox').click();
    // The pause gives each press time to be drawn before the next, so that their work isn't lumped
    // together.
    await page.waitForTimeout(50);
  };
  // Each row is pressed twice, so the ticks end as they began and `longestFrame` can repeat this
  // in the same picker.
  for (const name of [DEPT, SOMEBODY, SOMEBODY, DEPT]) await press(name);
}

/** The longest frame of the calmest run: whatever else works on the machine only adds to it. */
async function longestFrame(page: Page, act: () => Promise<unknown>): Promise<number> {
  const runs: number[] = [];
  // Three runs of 48, 35 and 60 ms would give 35.
  while (runs.length < 3) runs.push((await watchFrames(page, act)).longestFrame);
  return Math.min(...runs);
}

/** Milliseconds from the last key to the person, of which half a second is the pause for typing on. */
async function timeToFind(page: Page, words: string): Promise<number> {
  const field = page.locator('.kv-tree-search input');
  // The searches all look for the same person. Emptying the field first keeps the last words from
  // carrying over into the next search.
  await field.fill('');
  return timeToElement(page, () => field.fill(words), '.type-large', '王晓明');
}

export default clientBench(async ({ page, unwatched }) => {
  await page.waitForFunction('window.KVcomponent?.Tree.WebIm');
  await page.evaluate(OPEN);
  // The department must be open before the rest: its people fill the list that is scrolled, and
  // one of them is ticked.
  await row(page, DEPT).click();
  await page.locator('.layer-2', { hasText: SOMEBODY }).first().waitFor();
  const scrolling = await longestFrame(page, () => scrollAround(page, LIST));
  const ticking = await longestFrame(page, () => tick(page));
  const found: number[] = [];
  for (const words of ['王晓明', 'wangxiaoming', 'wxm']) found.push(await timeToFind(page, words));
  const { shown, answered, pause } = await openDepartment(await unwatched());
  // The click to the department is the only figure with an `atMost` of its own, and its yardstick
  // is measured, too: the time of the answer.
  const figure = (name: string, measured: number, yardstick: number, atMost = 1) => ({
    name: `picker with 50,000 people: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost,
  });
  return [
    figure('click to a department of 5,000, beside its answer', shown, answered, 1.5),
    figure('longest pause until then', pause, 50),
    figure('longest frame while it scrolls', scrolling, 50),
    figure('longest frame while it is ticked', ticking, 50),
    figure('somebody by name, reading or initials', median(found), 1000),
  ];
}, CORPORATION.account);
