/*
 * Measures how long a new window takes until the shell's script has run, beside a page that does
 * nearly nothing. After a fresh build, one browser opens both pages in turn, so that a slow spell
 * of the machine touches both. The medians then become two figures: one against a fixed limit, one
 * against the empty page.
 */
import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { pathToFileURL } from 'node:url';
import { type BrowserContext, chromium } from 'playwright-core';
import type { Bench } from '../../scripts/bench';
import { findBrowser } from '../../scripts/browser';
import { buildAll } from '../../scripts/build';

const ROUNDS = 15;

const empty = join(mkdtempSync(join(tmpdir(), 'pellin-')), 'empty.html');
writeFileSync(empty, '<!doctype html><script>window["varnet-main"] = {}</script>');

/**
 * Both pages assign `varnet-main`, and the setter notes that moment. It must be installed before
 * any script of the page runs, hence the init script.
 */
const NOTE_THE_TIME = `Object.defineProperty(window, 'varnet-main', {
  set() { window.ranAt = Date.now(); },
});`;

/** Milliseconds from asking for a window until the shell's script has run in it. */
async function open(browser: BrowserContext, file: string): Promise<number> {
  const start = Date.now();
  const page = await browser.newPage();
  await page.addInitScript(NOTE_THE_TIME);
  await page.goto(pathToFileURL(file).href);
  const ran = await page.waitForFunction(() => Reflect.get(window, 'ranAt'));
  const end = Number(await ran.jsonValue());
  await page.close();
  return end - start;
}

/**
 * With 15 rounds this is the value at index 7; an empty list gives 0.
 */
const median = (values: number[]): number =>
  values.toSorted((a, b) => a - b)[Math.floor(values.length / 2)] ?? 0;

const bench: Bench = async () => {
  await buildAll();
  const browser = await chromium.launchPersistentContext('', { executablePath: findBrowser() });
  const times: { shell: number; empty: number }[] = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    times.push({
      shell: await open(browser, 'out/dist/index.html'),
      empty: await open(browser, empty),
    });
  }
  await browser.close();
  const shell = median(times.map((time) => time.shell));
  return [
    { name: 'window to shell', measured: shell, yardstick: 900, unit: 'ms', atMost: 1 },
    {
      name: 'window to shell, beside an empty page',
      measured: shell,
      yardstick: median(times.map((time) => time.empty)),
      unit: 'ms',
    },
  ];
};

export default bench;
