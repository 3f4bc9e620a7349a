/*
 * Walks through the dialog in which a user says what he is doing: a state of his own is added and
 * applied, replaced by a ready one, and deleted, and then a switch for automatic sync is turned
 * on. It is one continuous story on one page, so each step needs what the step before has set.
 */
import type { Page } from 'playwright-core';
import { beforeAll, expect, test } from 'vitest';
import { openClient } from '../tools/opened';

let page: Page;

beforeAll(async () => {
  const opened = await openClient();
  ({ page } = opened);
  return opened.close;
});

const mine = () => page.locator('.my-work-info');
const dialog = () => page.getByRole('dialog', { name: '设置工作状态' });
const state = (name: string) => dialog().locator('li', { hasText: name });

test('the user says what he is doing, until when, and takes it back', async () => {
  await mine().click();
  await dialog().getByRole('button', { name: '添加工作状态' }).click();
  // The button before has put the focus in the new state's field, so no click is needed.
  await page.keyboard.type('写周报');
  await dialog().getByRole('combobox').click();
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await dialog().getByRole('button', { name: '应用' }).click();
  await dialog().waitFor({ state: 'detached' });
  await expect.poll(() => mine().textContent()).toBe('写周报');

  await mine().click();
  await state('写周报').getByText('持续至').waitFor();
  await state('专注中').getByRole('button').click();
  await dialog().getByRole('switch').click();
  await dialog().getByRole('button', { name: '应用' }).click();
  await expect.poll(() => mine().textContent()).toBe('专注中');

  await mine().click();
  await state('专注中').locator('[aria-current=true]').waitFor();
  await state('写周报').getByRole('button', { name: '删除' }).click();
  await page.getByRole('button', { name: '确定', exact: true }).click();
  await state('写周报').waitFor({ state: 'detached' });
  await dialog().getByRole('button', { name: '设置自动同步' }).click();
  const calendar = dialog().getByRole('switch').first();
  await calendar.click();
  // Polled, because the attribute may change only some time after the click.
  await expect.poll(() => calendar.getAttribute('aria-checked')).toBe('true');
  await page.keyboard.press('Escape');
  await dialog().waitFor({ state: 'detached' });
});
