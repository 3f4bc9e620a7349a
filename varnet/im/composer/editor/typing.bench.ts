import type { Page } from 'playwright-core';
import { clientBench } from '../../../../test/tools/client-bench';
import { median, WATCH_KEYS } from '../../../../test/tools/measure';

const LETTERS = 5000;
const KEYS = 60;
const ROUNDS = 4;

const text = 'people write words, and 有时候也写中文 '.repeat(LETTERS).slice(0, LETTERS);

/** As quick as somebody types who is quick; the draft is saved meanwhile. */
async function typeInto(page: Page): Promise<number> {
  const times = await page.evaluateHandle<number[]>(WATCH_KEYS);
  for (let key = 0; key < KEYS; key += 1) {
    await page.keyboard.press('abcdefgh '.charAt(key % 9));
    await page.waitForTimeout(20 + (key % 7) * 5);
  }
  return median((await times.jsonValue()).slice(-KEYS));
}

/** Into the middle, as somebody does who corrects a text. */
async function goUp(page: Page): Promise<void> {
  for (let line = 0; line < 20; line += 1) await page.keyboard.press('ArrowUp');
}

/** The client's fonts, to give the plain field the same: several fonts in a line make typing slower. */
const fontsOf = (page: Page): Promise<string> =>
  page.evaluate(() => {
    const rules = [...document.styleSheets].flatMap(({ cssRules }) => [...cssRules]);
    const faces = rules.filter((rule) => rule instanceof CSSFontFaceRule);
    const area = document.querySelector('.msg-rich-text-inner') ?? document.body;
    const { font } = getComputedStyle(area);
    return `<style>${faces.map(({ cssText }) => cssText).join('')} textarea { font: ${font} }</style>`;
  });

export default clientBench(async ({ page, open }) => {
  await page.locator('[data-sid]').first().click();
  await page.waitForSelector('.msg-rich-text-inner[contenteditable]');
  await page.evaluate((written) => window._msgInputCom?.insertText(written), text);
  const field = await open(`${await fontsOf(page)}<textarea style="width: 620px; height: 90px">`);
  await field.locator('textarea').fill(text);
  await field.locator('textarea').focus();
  await goUp(page);
  await goUp(field);

  // In turns, since whatever else runs on the machine slows both.
  const [ours, plain]: [number[], number[]] = [[], []];
  for (let round = 0; round < ROUNDS; round += 1) {
    ours.push(await typeInto(page));
    plain.push(await typeInto(field));
  }
  const [measured, yardstick] = [Math.min(...ours), Math.min(...plain)];
  const name = `a key in a text of ${LETTERS} letters`;
  return [
    { name: `${name}, beside a plain text field`, measured, yardstick, unit: 'ms', atMost: 1.5 },
    { name: `${name}, until it is seen`, measured, yardstick: 16, unit: 'ms', atMost: 1 },
  ];
});
