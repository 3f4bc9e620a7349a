import { setTimeout as sleep } from 'node:timers/promises';
import { sortBy } from 'lodash-es';
import { chromium } from 'playwright-core';
import { type TestContext, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { SAMPLE } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import { post } from '../../server/world/inbox';
import { singleWith } from '../../server/world/messages';
import { dice, pick } from '../dice';
import { faultsOf, untilCalm } from './calm';
import { crossings, Fault } from './crossings';
import { Device } from './device';
import { Hands } from './hands';
import { draw, Others, type Place, placeOf, type Step } from './others';

/**
 * `WALK_SEED=7 npx vitest run test/walk` takes one walk alone, and `WALK_STEPS=20` makes it longer.
 * `WALK_STEPS=0 WALK_CROSSING=corrects` takes nothing but the crossings of that name. With `WALK_TOLD=1` it
 * tells what happened also when all is well.
 */
const SEEDS = (process.env.WALK_SEED ?? '1,2').split(',').map(Number);
/** On demand, as long as some walks still end with a lost letter, or with a pin that one device alone shows. */
const IS_WANTED = process.env.WALK_SEED !== undefined;
const STEPS = Number(process.env.WALK_STEPS ?? 3);
const CROSSING = process.env.WALK_CROSSING ?? '';
const SLOWEST_MS = 1500;
/** More than a page. */
const WRITTEN = 60;
/** `WALK_HARD=1` adds steps that this client doesn't survive yet. */
const IS_HARD = process.env.WALK_HARD === '1';

/** Somebody who has written so much that it comes in pages. */
function letWrite({ world }: TestServer, { id }: Place): void {
  for (let number = 1; number <= WRITTEN; number += 1) {
    const body = JSON.stringify({
      dt: [{ txt: { v: `old ${number}` } }],
      r: { type: '1' },
      u: { uid: id },
    });
    post(world, singleWith(world, id, SAMPLE.uid), { from: id, type: '1', body, unreadBy: [] });
  }
}

/** The server, and two devices of the user and one that waits, each on a slow line. */
async function setOut({ onTestFinished }: TestContext) {
  const server = await startTestServer();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const friend = placeOf(server, '王小明');
  letWrite(server, friend);
  const [here, there, fresh] = await Promise.all(
    ['A', 'B', 'C'].map((name) => Device.start(browser, name, server)),
  );
  if (!here || !there || !fresh) throw new Error('Devices are missing');
  onTestFinished(async () => {
    await browser.close();
    for (const { line } of [here, there, fresh]) await line.close();
    await server.close();
  });
  await Promise.all([here.logIn(), there.logIn()]);
  return { server, here, there, fresh, friend };
}

/** What happened, with its time in milliseconds. */
class Story {
  readonly faults: string[] = [];
  readonly #began = Date.now();
  readonly #lines: string[] = [];

  note(text: string): void {
    this.#lines.push(`${String(Date.now() - this.#began).padStart(6)} ${text}`);
  }

  async take(who: string, what: string, run: () => Promise<unknown>): Promise<void> {
    this.note(`${who} ${what}`);
    try {
      await run();
    } catch (error) {
      const [reason] = String(error).split('\n');
      this.note(`${who} can’t: ${reason}`);
      if (error instanceof Fault) this.faults.push(`He ${what}: ${error.message}`);
    }
  }

  toString(): string {
    return this.#lines.join('\n');
  }
}

test.runIf(IS_WANTED).concurrent.for(SEEDS)(
  'walk %i',
  { timeout: 300_000 },
  async (seed, context) => {
    const { server, fresh, friend, ...both } = await setOut(context);
    const devices = [both.here, both.there];
    const story = new Story();
    const groups = ['桌面端项目组', '羽毛球群'].map((name) => placeOf(server, name));
    const places = [...groups, friend, placeOf(server, '李四')];
    const strangers = ['冯雪', '黄志远'].map((name) => placeOf(server, name));
    const others = await Others.come(server, dice(seed + 0.1), groups);
    const withdrawn: string[] = [];
    const onWithdrawn = (strokes: string) => void withdrawn.push(strokes);
    const [here, there] = devices.map((device, at) => {
      const roll = dice(seed + 0.2 * (at + 1));
      return new Hands(device, roll, { places, strangers, onWithdrawn });
    }) as [Hands, Hands];
    const roll = dice(seed + 0.7);

    const typed = async (): Promise<void> => {
      for (const device of devices) {
        const strokes = await device.newStrokes();
        if (strokes) story.note(`${device.name} typed ${strokes}`);
      }
    };
    const go = async (who: string, steps: readonly Step[]) => {
      for (let step = 0; step < STEPS; step += 1) {
        const [, name, run] = draw(roll, steps);
        await story.take(who, name, run);
        await sleep(500 * roll());
      }
      await typed();
    };
    story.note('The walk begins');
    for (const { line } of devices) {
      // Soon or late: so they cross.
      line.delay = () => (roll() < 0.5 ? 100 : SLOWEST_MS) * roll();
    }
    const stranger = pick(roll, strangers);
    // All that was said in it is in sight.
    const short = placeOf(server, '羽毛球群');
    const all = crossings({ here, there, others, friend, group: short, stranger });
    const wanted = Object.entries(all).filter(([name]) => name.includes(CROSSING));
    for (const [name, run] of sortBy(wanted, () => roll())) {
      if (IS_HARD) await story.take('He', name, run);
      await typed();
      await Promise.all([
        ...[here, there].map(({ device, steps, harder }) =>
          go(device.name, IS_HARD ? [...steps, ...harder] : steps),
        ),
        go('Somebody', others.steps),
      ]);
      if (!IS_HARD || roll() > 0.3) continue;
      const { device } = pick(roll, [here, there]);
      story.note(`The line of ${device.name} breaks`);
      device.line.cut();
    }
    for (const { line } of devices) line.delay = () => 0;
    await untilCalm(devices);
    story.note('Calm');

    await fresh.logIn();
    // An open conversation stays in the list, whatever happens to it elsewhere.
    const { id } = placeOf(server, '徐鹏');
    for (const device of [...devices, fresh]) await device.rest(id);
    story.note('Looking');
    const found = await faultsOf({ server, devices, withdrawn }, fresh, places);
    const faults = [...story.faults, ...found];
    story.note('Over');
    if (faults.length === 0 && !process.env.WALK_TOLD) return;
    throw new Error(`Seed ${seed}\n${story}\n\n${faults.join('\n')}`);
  },
);
