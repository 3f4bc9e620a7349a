import { setTimeout as sleep } from 'node:timers/promises';
import { sortBy } from 'lodash-es';
import { chromium } from 'playwright-core';
import { expect, type TestContext, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { SAMPLE } from '../../server/index';
import { startTestServer, type TestServer } from '../../server/testing';
import { post } from '../../server/world/inbox';
import { singleWith } from '../../server/world/messages';
import { dice, pick } from '../tools/dice';
import { faultsOf, untilCalm } from './calm';
import { crossings } from './crossings';
import { Device } from './device';
import { Hands } from './hands';
import { draw, Others, type Place, placeOf, type Step } from './others';

/**
 * `WALK_SEED=7 npx vitest run test/walk -t walk` takes a walk of random steps, and `WALK_STEPS=20` makes it longer.
 * `WALK_CROSSING=corrects npx vitest run test/walk -t late` takes nothing but the crossings of that name. With
 * `--silent=false` it tells what happened also when all is well.
 */
const SEEDS = (process.env.WALK_SEED ?? '1,2').split(',').map(Number);
const STEPS = Number(process.env.WALK_STEPS ?? 2);
const CROSSING = process.env.WALK_CROSSING ?? '';
const SLOWEST_MS = 1500;
/** More than a page. */
const WRITTEN = 60;
/** On a busy machine he gets less far in this time, and nothing fails for that. */
const LONGEST_MS = 30_000;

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

type Deed = [what: string, run: () => Promise<unknown>];

/** What happened, with its time in milliseconds. It is told at the end. */
class Story {
  readonly #began = Date.now();
  readonly #lines: string[] = [];

  constructor({ onTestFinished }: TestContext) {
    onTestFinished(() => console.info(this.#lines.join('\n')));
  }

  note(text: string): void {
    this.#lines.push(`${String(Date.now() - this.#began).padStart(6)} ${text}`);
  }

  /** Runs a step. Answers the reason if it can't be done. */
  async take(who: string, [what, run]: Deed): Promise<string | undefined> {
    this.note(`${who} ${what}`);
    try {
      await run();
      return undefined;
    } catch (error) {
      const [reason] = String(error).split('\n');
      this.note(`${who} can’t: ${reason}`);
      return `${who} ${what}: ${reason}`;
    }
  }
}

/** The server, two devices of the user and one that waits, each on a slow line, and his colleagues. */
async function setOut({ onTestFinished }: TestContext, seed: number) {
  const server = await startTestServer();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  const friend = placeOf(server, '王小明');
  letWrite(server, friend);
  const [a, b, fresh] = await Promise.all(
    ['A', 'B', 'C'].map((name) => Device.start(browser, name, server)),
  );
  if (!a || !b || !fresh) throw new Error('Devices are missing');
  const devices = [a, b];
  onTestFinished(async () => {
    await browser.close();
    for (const { line } of [a, b, fresh]) await line.close();
    await server.close();
  });
  await Promise.all(devices.map((device) => device.logIn()));

  const roll = dice(seed + 0.7);
  const project = placeOf(server, '桌面端项目组');
  // All that was said in it is in sight.
  const group = placeOf(server, '羽毛球群');
  const places = [project, group, friend, placeOf(server, '李四')];
  const strangers = ['冯雪', '黄志远'].map((name) => placeOf(server, name));
  const others = await Others.come(server, dice(seed + 0.1), [project, group]);
  const withdrawn: string[] = [];
  const onWithdrawn = (strokes: string) => void withdrawn.push(strokes);
  const around = { places, strangers, onWithdrawn };
  const here = new Hands(a, dice(seed + 0.2), around);
  const there = new Hands(b, dice(seed + 0.4), around);
  const stranger = pick(roll, strangers);
  for (const { line } of devices) {
    // Some answers take long and others don't, so that they overtake each other.
    line.delay = () => (roll() < 0.5 ? 100 : SLOWEST_MS) * roll();
  }
  const people = { friend, stranger };
  const { hurried, patient } = crossings({ here, there, others, group, project, ...people });
  const crossing: Deed[] = Object.entries(hurried);
  const more: Deed[] = Object.entries(patient);
  return { server, devices, fresh, places, withdrawn, here, there, others, crossing, more, roll };
}

type Scene = Awaited<ReturnType<typeof setOut>>;

/** Once everything has calmed down, the devices show what the server has, and lack nothing that was typed. */
async function compare(scene: Scene, story: Story): Promise<string[]> {
  const { server, devices, fresh, places } = scene;
  for (const { line } of devices) line.delay = () => 0;
  await untilCalm(devices);
  story.note('Calm');
  await fresh.logIn();
  // An open conversation stays in the list, whatever happens to it elsewhere.
  const { id } = placeOf(server, '徐鹏');
  for (const device of [...devices, fresh]) await device.rest(id);
  story.note('Looking');
  const faults = await faultsOf(scene, fresh, places);
  story.note('Over');
  return faults;
}

async function tellTyped({ devices }: Scene, story: Story): Promise<void> {
  for (const device of devices) {
    const strokes = await device.newStrokes();
    if (strokes) story.note(`${device.name} typed ${strokes}`);
  }
}

test.concurrent('late answers', { timeout: 600_000 }, async (context) => {
  const scene = await setOut(context, 0);
  for (const device of scene.devices) device.takeTime();
  const story = new Story(context);
  const faults: (string | undefined)[] = [];
  const deeds = [...scene.crossing, ...scene.more];
  for (const deed of deeds.filter(([name]) => name.includes(CROSSING))) {
    faults.push(await story.take('He', deed));
    await tellTyped(scene, story);
  }
  faults.push(...(await compare(scene, story)));
  expect(faults.filter(Boolean)).toEqual([]);
});

// A step that can't be done at that moment is no fault. Since the steps depend on the machine's
// speed, a walk that fails is repeated, and only counts if it fails again.
test.concurrent.for(SEEDS)('walk %i', { timeout: 600_000, retry: 1 }, async (seed, context) => {
  const scene = await setOut(context, seed);
  const { here, there, others, crossing, roll } = scene;
  const story = new Story(context);
  const go = async (who: string, steps: readonly Step[]) => {
    for (let step = 0; step < STEPS; step += 1) {
      const [, name, run] = draw(roll, steps);
      await story.take(who, [name, run]);
      await sleep(500 * roll());
    }
  };
  const end = Date.now() + LONGEST_MS;
  for (const deed of sortBy(crossing, () => roll())) {
    if (Date.now() > end) break;
    await story.take('He', deed);
    await tellTyped(scene, story);
    await Promise.all([
      ...[here, there].map(({ device, steps }) => go(device.name, steps)),
      go('Somebody', others.steps),
    ]);
    await tellTyped(scene, story);
    if (roll() > 0.3) continue;
    const { device } = pick(roll, [here, there]);
    story.note(`The line of ${device.name} breaks`);
    device.line.cut();
  }
  expect(await compare(scene, story)).toEqual([]);
});
