import { clientBench } from '../../../test/tools/client-bench';
import { median, timeToElement } from '../../../test/tools/measure';

const TURNS = 21;
/** Two frames of a screen that draws sixty in a second: the one that runs, and the one that shows it. */
const ONE_FRAME_LATER_MS = 32;
const NAME = '李四';

/** Sending must feel instant even while the server doesn't answer. */
export default clientBench(async ({ server, page }) => {
  await page.locator('.ses-main', { hasText: NAME }).first().click();
  const editor = page.locator('[contenteditable]').first();
  await editor.click();
  const times: number[] = [];
  for (let turn = 0; turn < TURNS; turn += 1) {
    server.hold('10000', 300);
    const words = `Message ${turn}.`;
    await page.keyboard.insertText(words);
    await page.waitForTimeout(200);
    const enter = () => page.keyboard.press('Enter');
    times.push(await timeToElement(page, enter, '.im-content-list-item', words));
  }
  return [
    {
      name: 'Enter to the own message on the screen',
      measured: median(times),
      yardstick: ONE_FRAME_LATER_MS,
      unit: 'ms',
      atMost: 1,
    },
  ];
});
