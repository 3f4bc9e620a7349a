import { clientBench } from '../tools/client-bench';
import { timeToElement } from '../tools/measure';

/** Some of these letters find people first, others groups or messages. */
const LETTERS = ['a', 'e', 'l', 'r', 'w', '6'];

/**
 * The yardstick: a field that sends one request 50 ms after the last key, and shows that the answer
 * has come.
 */
const BARE_FIELD = `<input autofocus><script>
  document.querySelector('input').oninput = ({ target }) => {
    document.querySelector('p')?.remove();
    if (!target.value) return;
    setTimeout(async () => {
      await (await fetch('/fed/web_liveupdate/mac6.json')).text();
      document.body.append(document.createElement('p'));
    }, 50);
  };
</script>`;

export default clientBench(async ({ page, open }) => {
  const measured: number[] = [];
  const field = page.locator('.im-aside .search-field input');
  await field.click();
  for (const letter of LETTERS) {
    await field.fill('');
    const row = '.search-panel .item-content.active .search-item';
    await page.locator(row).first().waitFor({ state: 'detached' });
    measured.push(await timeToElement(page, () => field.press(letter), row));
  }

  const bare = await open(BARE_FIELD);
  const yardstick: number[] = [];
  for (const letter of LETTERS) {
    await bare.locator('input').fill('');
    yardstick.push(await timeToElement(bare, () => bare.locator('input').press(letter), 'p'));
  }
  const name = 'last key to the first hits, beside one request';
  return [
    {
      name,
      measured: Math.max(...measured),
      yardstick: Math.max(...yardstick),
      unit: 'ms',
      atMost: 2,
    },
  ];
});
