import { expect, test } from '@playwright/test';
import { swipe } from './swipe';

test('formats an amount while the user types', async ({ page }) => {
  await page.goto('/dev/gallery');
  const amount = page.getByTestId('TandryTextInput').getByLabel('Số tiền');
  const textWithCaret = () =>
    amount.evaluate((field: HTMLInputElement) => {
      const { value, selectionStart } = field;
      return `${value.slice(0, selectionStart ?? 0)}|${value.slice(selectionStart ?? 0)}`;
    });

  await amount.fill('');
  await amount.pressSequentially('1250000');
  expect(await textWithCaret()).toBe('1.250.000|');

  // Types and deletes in the middle of the number, between equal digits and next to a separator.
  for (let step = 0; step < 3; step += 1) await amount.press('ArrowLeft');
  await amount.press('0');
  expect(await textWithCaret()).toBe('12.500|.000');
  await amount.press('ArrowLeft');
  await amount.press('Backspace');
  expect(await textWithCaret()).toBe('1.25|0.000');

  await amount.selectText();
  await page.evaluate(() => document.execCommand('insertText', false, '2,500,000 '));
  expect(await textWithCaret()).toBe('2.500.000|');

  await amount.press('Control+z');
  await expect.poll(textWithCaret).toBe('1.250.000|');
  await amount.press('Control+z');
  await expect.poll(textWithCaret).toBe('12.50|0.000');
});

test('keeps the selected theme and color scheme after a reload', async ({ page }) => {
  await page.goto('/appearance');
  await page.getByRole('radio', { name: 'Tối' }).click();
  await page.getByRole('radio', { name: 'Ocean' }).click();
  const backgroundColor = () => page.evaluate(() => getComputedStyle(document.body).backgroundColor);
  const darkOceanBackground = 'rgb(24, 21, 24)';
  await expect.poll(backgroundColor).toBe(darkOceanBackground);

  await page.reload();
  await expect(page.getByRole('radio', { name: 'Ocean' })).toBeChecked();
  await expect(page.getByRole('radio', { name: 'Tối' })).toBeChecked();
  expect(await backgroundColor()).toBe(darkOceanBackground);
});

test('renders every component in every color scheme without errors', async ({ page }) => {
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
  const confirmDialog = page.getByRole('dialog', { name: 'Delete this wallet' });
  await confirmDialog.getByRole('button', { name: 'Archive' }).click();
  await page.getByTestId('DateField').getByRole('button').first().click();
  const calendar = page.getByRole('dialog', { name: 'Due date' });
  await expect(calendar.getByRole('button', { name: /^Day|^Today/, pressed: true })).toHaveCount(2);
  await calendar.getByRole('button', { name: /^Choose date \d/ }).click();
  await expect(page.getByRole('dialog')).toHaveCount(0);
  expect(errors).toEqual([]);
});

test('shows the action button of only one row at a time', async ({ page }) => {
  await page.goto('/dev/gallery');
  const samples = page.getByTestId('SwipeableRow');
  await samples.scrollIntoViewIfNeeded();
  const rows = samples.getByRole('button', { name: /Bữa trưa/ });
  const action = samples.getByRole('button', { name: 'Lưu trữ' });
  const closeButton = samples.getByRole('button', { name: 'Đóng' });
  await expect(action).toHaveCount(0);

  await swipe(rows.nth(0), -30);
  await expect(closeButton).toHaveCount(0);
  await swipe(rows.nth(0), -60);
  await expect(action).toHaveCount(1);
  await swipe(rows.nth(1), -60);
  await expect(closeButton).toHaveCount(1);
  await closeButton.click();
  await expect(action).toHaveCount(0);

  await swipe(rows.nth(1), -60);
  await action.click();
  await expect(samples.getByTestId('swipes')).toHaveText('1');
  await expect(closeButton).toHaveCount(0);

  await rows.nth(0).press('Delete');
  await expect(samples.getByTestId('swipes')).toHaveText('2');
});
