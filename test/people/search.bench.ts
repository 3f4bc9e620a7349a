import { clientBench } from '../tools/client-bench';
import { timeToElement } from '../tools/measure';

/** Some are in the names of people; for others the first hit is a group or a message. */
const LETTERS = ['a', 'e', 'l', 'r', 'w', '6'];

/** A field that asks the server once as soon as the fastest hand rests, and shows that it has answered. */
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
