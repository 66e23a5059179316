import { expect, type Page, test } from '@playwright/test';

test('opens the sign-in screen if the requested screen is disabled', async ({ page }) => {
  for (const [path, expectedPath] of [
    ['/admin', '/login'],
    ['/cashflow-preview', '/login'],
    ['/weekly-story-preview', '/login'],
  ] as const) {
    await page.goto(path);
    await expect(page).toHaveURL(expectedPath);
  }
});

test('shows an error page for an unknown address', async ({ page }) => {
  for (const path of ['/khong-co', '/_sitemap']) {
    await page.goto(path);
    await expect(page.getByRole('heading', { name: 'Không có trang nào ở địa chỉ này.' })).toBeVisible();
    await expect(page).toHaveTitle('Không có trang nào ở địa chỉ này. · TanDry');
  }
  await page.getByRole('button', { name: 'Về trang chủ' }).click();
  await expect(page).toHaveURL('/login');
});

test('uses the "paper" color scheme on a new device', async ({ page }) => {
  await page.goto('/');
  await expect(page.getByRole('heading', { name: 'Chào mừng trở lại' })).toBeVisible();
  await page.goto('/dev/platform');
  await page.waitForFunction(() => 'platform' in globalThis);
  const appearance = await page.evaluate(() => platform.secrets.getSecret('tandry_device_appearance_v1'));
  expect(appearance).toBe('{"version":1,"colorSchemeId":"paper","themeMode":"system"}');
});

test('shows a message if the app is already open in another tab', async ({ context }) => {
  const otherTab = await context.newPage();
  await otherTab.goto('/notificationWorker.js');
  await otherTab.evaluate(() => {
    // The app holds this lock while it uses the databases.
    void navigator.locks.request('databases', () => new Promise(() => {}));
  });
  const tab = await context.newPage();
  await tab.goto('/login');
  await expect(tab.getByRole('heading', { name: 'TanDry đang mở ở thẻ khác' })).toBeVisible();
  await otherTab.close();
  await expect(tab.getByRole('heading', { name: 'Chào mừng trở lại' })).toBeVisible();
});

test('can open the app in a new tab after the user closes the old tab', async ({ context }) => {
  const greeting = (page: Page) => page.getByRole('heading', { name: 'Chào mừng trở lại' });
  // Safari keeps a closed page in memory. Here, only the events are simulated, so the page keeps running.
  const dispatchPageEvent = (page: Page, event: string) =>
    page.evaluate((name) => dispatchEvent(new PageTransitionEvent(name, { persisted: true })), event);
  const firstPage = await context.newPage();
  await firstPage.goto('/login');
  await greeting(firstPage).waitFor();
  await dispatchPageEvent(firstPage, 'pagehide');
  const secondPage = await context.newPage();
  await secondPage.goto('/login');
  await expect(greeting(secondPage)).toBeVisible();
  await secondPage.close();

  const reloaded = firstPage.waitForEvent('load');
  await dispatchPageEvent(firstPage, 'pageshow');
  await reloaded;
  await expect(greeting(firstPage)).toBeVisible();
});

test.describe(() => {
  test.use({ locale: 'en-GB' });
  test('uses English on an English phone', async ({ page }) => {
    await page.goto('/');
    await page.getByRole('button', { name: 'Close' }).first().click();
    await page.getByRole('link', { name: 'Use on this device without an account' }).click();
    await expect(page.getByRole('tab', { name: 'Spending' })).toBeVisible();
    await expect(page.getByRole('heading', { name: 'Your day' })).toBeVisible();
  });
});
