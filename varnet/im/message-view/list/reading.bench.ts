/*
 * Measures through a Playwright page how long the client takes to open a conversation and to
 * redraw one changed message, and how its heap grows over many conversations. The conversations
 * are first made directly in the server's world, then the client fetches its list anew so that
 * they can be clicked. The order of the steps matters, since each one works on the conversation
 * that the step before left open.
 */
import type { Page } from 'playwright-core';
import { SAMPLE } from '../../../../server/index';
import { post } from '../../../../server/world/inbox';
import { type Conversation, inGroup } from '../../../../server/world/messages';
import type { World } from '../../../../server/world/world';
import { clientBench } from '../../../../test/tools/client-bench';
import { heapOf, median, timeToElement } from '../../../../test/tools/measure';

const RUNS = 9;
const WALKED = 500;

/** Makes groups of the sample user and one other. */
function groupsIn(world: World) {
  const [like] = world.groups.values();
  if (!like) throw new Error('The sample organisation has no group');
  const two = [...like.members].filter(([uid]) => uid !== SAMPLE.uid).slice(0, 1);
  const own = like.members.get(SAMPLE.uid);
  // `two` holds at most one other member, and the sample user is added here. If he isn't in the
  // group, `Map` gets undefined and stays empty.
  const members = new Map(own && [...two, [SAMPLE.uid, own]]);
  const from = two[0]?.[0] ?? '';
  let made = 0;
  return (name: string, length: number): Conversation => {
    made += 1;
    // Ids are added up as `BigInt`, since a long id could lose digits as a number. `made` grows
    // first, so each group gets an id of its own, beginning 100,001 above the model's.
    const id = `${BigInt(like.id) + 100_000n + BigInt(made)}`;
    world.groups.set(id, { ...like, members, id, name });
    const conversation = inGroup(world, id);
    for (let number = 1; number <= length; number += 1) {
      const words = `${name}：第 ${number} 条，会议改到下午三点，地点不变。`;
      const body = JSON.stringify({
        r: { type: '1' },
        u: { uid: from, n: '李四' },
        dt: [{ txt: { v: words } }],
      });
      post(world, conversation, { from, type: '1', body, unreadBy: [] });
    }
    return conversation;
  };
}

/** Milliseconds from the click on a conversation, which the client knows nothing of yet, to its newest message. */
const timeToOpen = (page: Page, { ids: [id], messages }: Conversation, name: string) =>
  timeToElement(
    page,
    () => page.click(`[data-sid="${id}"]`),
    '.im-content-list-item',
    `${name}：第 ${messages.length} 条`,
  );

/** Milliseconds until the page has followed the change of one message's record. */
const MARK_AS_READ = `(async () => {
  const { action, state } = __zxImStore__;
  const { id } = state.message.messageList.get(state.session.current)[5];
  const times = [];
  for (let turn = 0; turn < 200; turn += 1) {
    const start = performance.now();
    action.message.mergeMsgInfo(id, { isReadByUI: turn % 2 > 0 });
    await undefined; // it is drawn before whatever waits
    times.push(performance.now() - start);
  }
  return times;
})()`;

/** Opens one conversation after the other, each until it is drawn. */
const walk = (page: Page, ids: readonly (string | undefined)[]) =>
  page.evaluate(`(async () => {
    for (const id of ${JSON.stringify(ids)}) {
      await __zxImStore__.action.session.setCurrent(id);
      const isShown = () => document.querySelector('.im-content-list-item');
      do await new Promise(requestAnimationFrame); while (!isShown());
    }
  })()`);

export default clientBench(async ({ server, page }) => {
  const make = groupsIn(server.world);
  const walked = Array.from({ length: WALKED }, () => make('散步', 3).ids[0]);
  const short = Array.from({ length: RUNS }, () => make('短', 100));
  // Only the first conversation is filled with 100,000 messages; the others get one and then share
  // its array, which saves posting them eight more times. `timeToOpen` reads the length of that
  // array, so it waits for message 100,000 in each.
  const [first, ...others] = Array.from({ length: RUNS }, (_, at) => make('长', at ? 1 : 100_000));
  if (!first) throw new Error('There is no long conversation');
  for (const other of others) other.messages = first.messages;
  await page.evaluate(`(async () => {
    __zxMainStore__.action.mainInfo.setSesLimit(0); // no conversation is left out
    await __zxImStore__.action.session.getSessionList();
  })()`);

  const times = { short: [] as number[], long: [] as number[] };
  for (const [at, one] of short.entries()) {
    // Short and long take turns, so that a slow spell of the machine falls on both. Each
    // conversation is opened once, because a second click would find it already known to the
    // client.
    times.short.push(await timeToOpen(page, one, '短'));
    times.long.push(await timeToOpen(page, [first, ...others][at] ?? first, '长'));
  }
  // This has to run before the walk: it takes the sixth message of the open conversation, and
  // those of the walk have only three.
  const marks = await page.evaluate<number[]>(MARK_AS_READ);

  await walk(page, walked);
  const there = await heapOf(page);
  // The way back visits the same 500 conversations, so what the heap gains over `there` doesn't
  // come from conversations opened for the first time.
  await walk(page, walked.toReversed());
  const back = await heapOf(page);

  const unit = 'ms';
  return [
    {
      name: 'click to the last messages, 100,000 behind them',
      measured: median(times.long),
      yardstick: 100,
      unit,
      atMost: 1,
    },
    {
      name: 'click to the last messages, with 100,000 and with 100 behind them',
      // The fastest runs count: other programs on the machine only slow them down.
      measured: Math.min(...times.long),
      yardstick: Math.min(...times.short),
      unit,
      atMost: 1.3,
    },
    {
      name: 'one message is marked as read',
      measured: median(marks),
      yardstick: 0.3,
      unit,
      atMost: 1,
    },
    {
      name: `heap after a walk through ${WALKED} conversations, and back`,
      measured: back,
      yardstick: there,
      unit: 'MB',
      atMost: 1.05,
    },
  ];
});
