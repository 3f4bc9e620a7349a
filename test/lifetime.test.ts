import { once } from 'node:events';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { expect, test, vi } from 'vitest';
import { type Client, launch } from './launch';

const MAIN = 'dist/index.html';
const soon = (check: () => unknown) => vi.waitFor(check, { timeout: 15_000, interval: 50 });

const exitOf = async ({ process }: Client) => process.exitCode ?? (await once(process, 'exit'))[0];

test('a second start shows the running window and ends', async () => {
  const first = await launch();
  await (await first.page(MAIN)).waitForSelector('#app-main > *');
  const [main] = await first.windows();
  await first.closeWindow(main?.id ?? 0);
  const isVisible = async () => (await first.windows())[0]?.isVisible;
  await soon(async () => expect(await isVisible()).toBe(false));

  const second = await launch({ home: first.home });
  expect(await exitOf(second)).toBe(0);
  await soon(async () => expect(await isVisible()).toBe(true));
  await first.close();
});

test('a quit request ends everything, and so does a crash; the next start is a normal one', async () => {
  const first = await launch();
  await first.page(MAIN);
  const lock = join(first.home, '.config/pellin/instance.lock');
  first.process.kill('SIGKILL');
  await exitOf(first);
  expect(readFileSync(lock, 'utf8')).toBe(String(first.process.pid));

  const next = await launch({ home: first.home });
  await next.page(MAIN);
  expect(readFileSync(lock, 'utf8')).toBe(String(next.process.pid));
  next.clickMenu('Pellin', '退出').catch(() => {});
  expect(await exitOf(next)).toBe(0);
  expect(existsSync(lock)).toBe(false);
  await next.close();
});
