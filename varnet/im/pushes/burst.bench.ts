import type { Page } from 'playwright-core';
import type { RunningServer } from '../../../server/index';
import { busyGroups, openGroup } from '../../../test/tools/busy-groups';
import { clientBench } from '../../../test/tools/client-bench';
import { watchFrames } from '../../../test/tools/measure';

const MESSAGES = 10_000;
const BUSY = 50;
const ROUNDS = 3;
const PUSHES_AT_ONCE = 100;

/** Opens the first group, as somebody who is there when it begins. Answers how to let the next burst come. */
async function prepare(server: RunningServer, page: Page): Promise<() => Promise<void>> {
  const groups = busyGroups(server, BUSY);
  for (const { write } of groups) write('会议改到下午三点');
  const [first] = groups;
  if (first) await openGroup(page, first);
  let written = 0;
  return async () => {
    for (let left = MESSAGES; left > 0; left -= PUSHES_AT_ONCE) {
      for (let count = 0; count < PUSHES_AT_ONCE; count += 1) {
        written += 1;
        groups[written % BUSY]?.write(`第 ${written} 条消息：请大家准时参加。`);
      }
      await new Promise(setImmediate);
    }
    const ends = groups.map(({ id, conversation }) => [id, conversation.messages.at(-1)?.id]);
    await page.waitForFunction((all) => {
      const { sessionInfo } = globalThis.__zxImStore__?.state.session ?? {};
      return all.every(([id, end]) => sessionInfo?.get(id ?? '')?.countedId === end);
    }, ends);
  };
}

export default clientBench(async ({ server, page }) => {
  const burst = await prepare(server, page);
  const frames: number[] = [];
  // Of several rounds the shortest counts: other programs on the machine only make frames longer.
  while (frames.length < ROUNDS) frames.push((await watchFrames(page, burst)).longestFrame);
  return [
    {
      name: '10,000 messages in a burst over 50 conversations, one of them open: longest frame',
      measured: Math.min(...frames),
      yardstick: 50,
      unit: 'ms',
      atMost: 1,
    },
  ];
});
