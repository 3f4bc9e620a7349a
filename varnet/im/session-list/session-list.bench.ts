/*
 * Measures the conversation list in a browser page against a server filled with thousands of
 * groups. The steps build on each other: `fill` extends the server's world, `TIME_ANSWERS` loads
 * that list and wraps the sync call to note when answers arrive, and only then are loads,
 * scrolling, moves and bursts timed. The loads go through the server, while moves and bursts merge
 * messages straight into the page's store, so no network time is in them.
 */
import type { Page } from 'playwright-core';
import { SAMPLE } from '../../../server/index';
import { post } from '../../../server/world/inbox';
import { inGroup } from '../../../server/world/messages';
import type { World } from '../../../server/world/world';
import { clientBench } from '../../../test/tools/client-bench';
import { median, scrollAround, timeToElement, watchFrames } from '../../../test/tools/measure';

const CONVERSATIONS = 5000;
const RUNS = 5;
const MOVES = 15;
const FIRST_ROW = '.im-session-list > :first-child > :first-child .ses-main';

/** Gives the sample user as many groups. Answers what posts a message in the newest of them. */
function fill(world: World): (text: string) => void {
  // The first group serves as the pattern for all the others, so the sample world must hold at
  // least one.
  const [like] = world.groups.values();
  if (!like) throw new Error('The sample organisation has no group');
  // Another member has to write, or the messages would be the user's own.
  const from = [...like.members.keys()].find((uid) => uid !== SAMPLE.uid) ?? '';
  const write = (id: string, v: string, unreadBy: string[]) => {
    const body = JSON.stringify({ r: { type: '1' }, dt: [{ txt: { v } }] });
    post(world, inGroup(world, id), { from, type: '1', body, unreadBy });
  };
  let newest = like.id;
  for (let place = 0; place < CONVERSATIONS; place += 1) {
    // BigInt keeps long ids exact, where plain numbers could round neighbours to the same value. A
    // pattern id of 5 would give 100005 for the first group and 105004 for the last.
    newest = `${BigInt(like.id) + 100_000n + BigInt(place)}`;
    world.groups.set(newest, { ...like, id: newest, name: `会话 ${place}` });
    // Each fourth group starts with an unread message, which makes 1,250 of the 5,000.
    write(newest, '会议改到下午三点', place % 4 === 0 ? [SAMPLE.uid] : []);
  }
  // After the loop `newest` is the id of the last group, and the returned function keeps writing
  // to that one.
  return (text) => write(newest, text, []);
}

/** Notes how long after a click the server's answer was there. */
const TIME_ANSWERS = `(async () => {
  __zxMainStore__.action.mainInfo.setSesLimit(0); // no conversation is left out
  await __zxImStore__.action.session.getSessionList();
  const lists = __mainIo__.sessionList;
  const ask = lists.GoSyncSessionList;
  let pressed = 0;
  addEventListener('pointerdown', ({ timeStamp }) => { pressed = timeStamp }, true);
  lists.GoSyncSessionList = async (query) => {
    const answer = await ask.call(lists, query);
    window.answeredAfter = performance.now() - pressed;
    return answer;
  };
})()`;

/** Milliseconds from the server's answer to the rows on the screen. */
async function timeToRows(page: Page, words: string): Promise<number> {
  const load = () => page.click('.ses-refresh');
  const shown = await timeToElement(page, load, '.ses-main', words);
  // The noted answer time counts from the press of the pointer, so waiting for the server drops
  // out: rows shown after 180 ms with an answer after 120 ms give 60.
  return shown - (await page.evaluate<number>('answeredAfter'));
}

/** Milliseconds until the last conversation stands on top, with its new message. */
async function timeToMove(page: Page, turn: number): Promise<number> {
  // The words differ in each turn, so the wait can't end on the message of the turn before. The
  // time grows with the turn as well: turn 1 is one above turn 0, which makes its message the
  // newer one.
  const words = `Message ${turn}`;
  const receive = `{
    const { action, state } = __zxImStore__;
    const { id } = state.session.sessionList.at(-1);
    const time = ${2_000_000_000 + turn};
    const msg = { r: { type: '1' }, dt: [{ txt: { v: '${words}' } }] };
    action.session.mergeSesInfo(id, { msg, updateTime: String(time), sortWeight: time, topTime: '9' });
  }`;
  return timeToElement(page, () => page.evaluate(receive), FIRST_ROW, words);
}

/** As many messages as a burst brings for each of 60 frames, over 50 conversations. */
const BURST = `(async () => {
  const { action, state } = __zxImStore__;
  const ids = state.session.sessionList.filter((_, place) => place % 100 === 50).map(({ id }) => id);
  for (let frame = 0; frame < 60; frame += 1) {
    const time = 2100000000 + frame;
    mobx.runInAction(() => ids.forEach((id) => {
      const msg = { r: { type: '1' }, dt: [{ txt: { v: 'Message ' + frame } }] };
      action.session.mergeSesInfo(id, { msg, mark: frame, updateTime: String(time), sortWeight: time });
    }));
    await new Promise(requestAnimationFrame);
  }
})()`;

/** The longest frame of the calmest run: whatever else works on the machine only adds to it. */
async function longestFrame(page: Page, act: () => Promise<unknown>): Promise<number> {
  // The same act runs three times and the lowest of the three longest frames is kept: 40, 28 and
  // 33 give 28.
  const runs: number[] = [];
  while (runs.length < 3) runs.push((await watchFrames(page, act)).longestFrame);
  return Math.min(...runs);
}

export default clientBench(async ({ server, page }) => {
  // The page must have drawn its refresh button before the world is filled, since the loads below
  // click it.
  await page.waitForSelector('.ses-refresh');
  const write = fill(server.world);
  await page.evaluate(TIME_ANSWERS);
  const rows: number[] = [];
  for (let run = 0; run < RUNS; run += 1) {
    // Posting before the load gives each run its own text to wait for, which rows from the run
    // before can't show.
    write(`Run ${run}`);
    rows.push(await timeToRows(page, `Run ${run}`));
  }
  const scrolling = await longestFrame(page, () => scrollAround(page, '.im-session-list-scroll'));
  await page.waitForTimeout(300);
  const moves: number[] = [];
  for (let turn = 0; turn < MOVES; turn += 1) moves.push(await timeToMove(page, turn));
  const burst = await longestFrame(page, () => page.evaluate(BURST));
  const figure = (name: string, measured: number, yardstick: number) => ({
    name: `list of 5,000 conversations: ${name}`,
    measured,
    yardstick,
    unit: 'ms',
    atMost: 1,
  });
  // Loads count by their best run. Moves count by the median of 15, so a few slow turns don't
  // shift the figure.
  return [
    figure('first rows after the data', Math.min(...rows), 100),
    figure('longest frame while it scrolls', scrolling, 50),
    figure('a new message moves its row', median(moves), 50),
    figure('longest frame while 50 of them go on', burst, 50),
  ];
});
