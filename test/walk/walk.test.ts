import { setTimeout as sleep } from 'node:timers/promises';
import { chromium } from 'playwright-core';
import { type TestContext, test } from 'vitest';
import { findBrowser } from '../../scripts/browser';
import { startTestServer } from '../../server/testing';
import { dice, pick } from '../dice';
import { faultsOf, untilCalm } from './calm';
import { crossings } from './crossings';
import { Device } from './device';
import { Hands } from './hands';
import { SlowLine } from './line';
import { draw, Others, placeOf, type Step } from './others';

/** `WALK_SEED=7 WALK_ROUNDS=20 npx vitest run test/walk` takes one walk alone, and goes further. */
const SEEDS = (process.env.WALK_SEED ?? '1,2').split(',').map(Number);
const ROUNDS = Number(process.env.WALK_ROUNDS) || 5;
const SLOWEST_MS = 1500;
/** Steps that this client doesn't survive yet. */
const IS_HARD = process.env.WALK_HARD === '1';

/** The server with a slow line, and a browser for the devices. */
async function setOut({ onTestFinished }: TestContext) {
  const server = await startTestServer();
  const line = await new SlowLine(server).open();
  const browser = await chromium.launch({ executablePath: findBrowser() });
  onTestFinished(async () => {
    await browser.close();
    await line.close();
    await server.close();
  });
  const [here, there, fresh] = await Promise.all(
    ['A', 'B', 'C'].map((name) => Device.start(browser, name, line.address)),
  );
  if (!here || !there || !fresh) throw new Error('Devices are missing');
  return { server, line, devices: await Promise.all([here.logIn(), there.logIn()]), fresh };
}

/** What happened, with its time in milliseconds. */
class Story {
  readonly #began = Date.now();
  readonly #lines: string[] = [];

  note(text: string): void {
    this.#lines.push(`${String(Date.now() - this.#began).padStart(6)} ${text}`);
  }

  async take(who: string, [, name, run]: Step): Promise<void> {
    this.note(`${who} ${name}`);
    await run().catch(({ message }: Error) => this.note(`${who} can’t: ${message.split('\n')[0]}`));
  }

  toString(): string {
    return this.#lines.join('\n');
  }
}

test.concurrent.for(SEEDS)('walk %i', { timeout: 300_000 }, async (seed, context) => {
  const { server, line, devices, fresh } = await setOut(context);
  const story = new Story();
  const groups = ['桌面端项目组', '羽毛球群'].map((name) => placeOf(server, name));
  const places = [...groups, ...['李四', '王小明'].map((name) => placeOf(server, name))];
  const strangers = ['冯雪', '黄志远'].map((name) => placeOf(server, name));
  const others = await Others.come(server, dice(seed + 0.1), groups);
  const withdrawn: string[] = [];

  const typed = async (): Promise<void> => {
    for (const device of devices) {
      const strokes = await device.newStrokes();
      if (strokes) story.note(`${device.name} typed ${strokes}`);
    }
  };
  const go = async (who: string, steps: readonly Step[], roll: () => number, count: number) => {
    for (let step = 0; step < count; step += 1) {
      await story.take(who, draw(roll, steps));
      await typed();
      await sleep(500 * roll());
    }
  };
  const onWithdrawn = (strokes: string) => void withdrawn.push(strokes);
  const [here, there] = devices.map((device, at) => {
    const roll = dice(seed + 0.2 * (at + 1));
    return new Hands(device, roll, { places, strangers, onWithdrawn });
  }) as [Hands, Hands];
  const weather = dice(seed + 0.5);
  const roll = dice(seed + 0.7);
  const walk = async () => {
    for (let round = 0; round < ROUNDS; round += 1) {
      const both = { here, there, others, place: pick(roll, places) };
      if (IS_HARD) await story.take('He', draw(roll, crossings(both)));
      await typed();
      await Promise.all(
        [here, there].map(({ device, steps, harder }) =>
          go(device.name, IS_HARD ? [...steps, ...harder] : steps, roll, 4),
        ),
      );
      if (!IS_HARD || roll() > 0.3) continue;
      story.note('The line breaks');
      line.cut();
    }
  };
  story.note('The walk begins');
  // Soon or late: so they cross.
  line.delay = () => (weather() < 0.5 ? 100 : SLOWEST_MS) * weather();
  await Promise.all([walk(), go('Somebody', others.steps, dice(seed + 0.9), 5 * ROUNDS)]);
  line.delay = () => 0;
  await untilCalm(line);
  story.note('Calm');

  await fresh.logIn();
  // An open conversation stays in the list, whatever happens to it elsewhere.
  const { id } = placeOf(server, '徐鹏');
  for (const device of [...devices, fresh]) await device.rest(id);
  story.note('Looking');
  const scene = { server, line, devices, withdrawn };
  const faults = await faultsOf(scene, fresh, places);
  story.note('Over');
  if (faults.length === 0 && !process.env.WALK_TOLD) return;
  throw new Error(`Seed ${seed}\n${story}\n\n${faults.join('\n')}`);
});
