import { expect, test } from '@playwright/test';
import { swipe } from './swipe';

test('an amount gets its dots while it is typed, and the caret stays with the hand', async ({ page }) => {
  await page.goto('/dev/gallery');
  const amount = page.getByTestId('TandryTextInput').getByLabel('Số tiền');
  const shown = () =>
    amount.evaluate((field: HTMLInputElement) => {
      const { value, selectionStart } = field;
      return `${value.slice(0, selectionStart ?? 0)}|${value.slice(selectionStart ?? 0)}`;
    });

  await amount.fill('');
  await amount.pressSequentially('1250000');
  expect(await shown()).toBe('1.250.000|');

  // In the middle, among equal digits, and over a dot.
  for (let step = 0; step < 3; step += 1) await amount.press('ArrowLeft');
  await amount.press('0');
  expect(await shown()).toBe('12.500|.000');
  await amount.press('ArrowLeft');
  await amount.press('Backspace');
  expect(await shown()).toBe('1.25|0.000');

  await amount.selectText();
  await page.evaluate(() => document.execCommand('insertText', false, '2,500,000 '));
  expect(await shown()).toBe('2.500.000|');

  await amount.press('Control+z');
  await expect.poll(shown).toBe('1.250.000|');
  await amount.press('Control+z');
  await expect.poll(shown).toBe('12.50|0.000');
});

test('theme and scheme are chosen at once and for good', async ({ page }) => {
  await page.goto('/appearance');
  await page.getByRole('radio', { name: 'Tối' }).click();
  await page.getByRole('radio', { name: 'Ocean' }).click();
  const ground = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  const oceanNight = 'rgb(24, 21, 24)';
  await expect.poll(ground).toBe(oceanNight);

  await page.reload();
  await expect(page.getByRole('radio', { name: 'Ocean' })).toBeChecked();
  await expect(page.getByRole('radio', { name: 'Tối' })).toBeChecked();
  expect(await ground()).toBe(oceanNight);
});

test('every component is drawn in every scheme without an error', async ({ page }) => {
  const errors: string[] = [];
  page.on('pageerror', (error) => errors.push(error.message));
  page.on('console', (message) => {
    if (message.type() === 'error' && !message.text().startsWith('Failed to load resource')) {
      errors.push(message.text());
    }
  });
  await page.goto('/dev/gallery');
  for (const choice of ['nomad', 'dark', 'rose', 'en', 'ocean', 'light']) {
    await page.getByRole('radio', { name: choice, exact: true }).click();
    await expect(page.getByRole('radio', { name: choice, exact: true })).toBeChecked();
  }
  await page.getByRole('button', { name: 'ConfirmDialog' }).click();
  await expect(page.locator('html')).toHaveAttribute('lang', 'en');
  const question = page.getByRole('dialog', { name: 'Delete this wallet' });
  await question.getByRole('button', { name: 'Archive' }).click();
  await page.getByTestId('DateField').getByRole('button').first().click();
  const calendar = page.getByRole('dialog', { name: 'Due date' });
  await expect(calendar.getByRole('button', { name: /^Day|^Today/, pressed: true })).toHaveCount(2);
  await calendar.getByRole('button', { name: /^Choose date \d/ }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(errors).toEqual([]);
});

test('a row slides aside for its action, one row at a time', async ({ page }) => {
  await page.goto('/dev/gallery');
  const samples = page.getByTestId('SwipeableRow');
  await samples.scrollIntoViewIfNeeded();
  const rows = samples.getByRole('button', { name: /Bữa trưa/ });
  const action = samples.getByRole('button', { name: 'Lưu trữ' });
  const close = samples.getByRole('button', { name: 'Đóng' });
  await expect(action).toHaveCount(0);

  await swipe(rows.nth(0), -30);
  await expect(close).toHaveCount(0);
  await swipe(rows.nth(0), -60);
  await expect(action).toHaveCount(1);
  await swipe(rows.nth(1), -60);
  await expect(close).toHaveCount(1);
  await close.click();
  await expect(action).toHaveCount(0);

  await swipe(rows.nth(1), -60);
  await action.click();
  await expect(samples.getByTestId('swipes')).toHaveText('1');
  await expect(close).toHaveCount(0);

  await rows.nth(0).press('Delete');
  await expect(samples.getByTestId('swipes')).toHaveText('2');
});
