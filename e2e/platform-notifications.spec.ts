import { test as base, expect } from '@playwright/test';

/** The headless browser doesn't show notifications, so this test needs the full one. */
const test = base.extend({
  launchOptions: [
    ({ launchOptions }, use) => use({ ...launchOptions, executablePath: process.env.WHOLE_CHROMIUM }),
    { scope: 'worker' },
  ],
});

test('schedules, lists, shows, cancels and dismisses notifications', async ({ page, context }) => {
  const listNotifications = () =>
    page.evaluate(async () => ({
      scheduled: (await platform.notifications.listScheduledNotifications()).map(({ id }) => id),
      shown: await platform.notifications.listShownNotifications(),
    }));
  const schedule = (id: string, delayMs: number) =>
    page.evaluate(
      ([id, delayMs]) => {
        const text = { title: 'TanDry · Nhắc việc', body: 'Mở TanDry để kiểm tra.' };
        const notification = { id, ...text, data: { about: id }, channelId: 'tandry-reminders' };
        return platform.notifications.scheduleNotification(notification, new Date(Date.now() + delayMs));
      },
      [id, delayMs] as const,
    );
  const waitForPlatform = () => page.waitForFunction(() => 'platform' in globalThis);
  await page.goto('/dev/platform');
  await waitForPlatform();
  await context.grantPermissions(['notifications']);
  expect(await page.evaluate(() => platform.notifications.requestNotificationPermission())).toBe(true);

  await schedule('tomorrow', 86_400_000);
  await schedule('next-year', 365 * 86_400_000);
  await schedule('soon', 2_000);
  await page.reload();
  await waitForPlatform();
  expect((await listNotifications()).scheduled.toSorted()).toEqual(['next-year', 'soon', 'tomorrow']);
  await expect.poll(listNotifications).toEqual({
    scheduled: ['tomorrow', 'next-year'],
    shown: [{ id: 'soon', data: { about: 'soon' } }],
  });

  await page.evaluate(() => platform.notifications.cancelNotification('tomorrow'));
  await page.evaluate(() => platform.notifications.dismissNotification('soon'));
  expect(await listNotifications()).toEqual({ scheduled: ['next-year'], shown: [] });
});
