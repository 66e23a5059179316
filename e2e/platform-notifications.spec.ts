import { test as base, expect } from '@playwright/test';

/** Only a browser with windows shows notifications. */
const test = base.extend({
  launchOptions: [
    ({ launchOptions }, use) => use({ ...launchOptions, executablePath: process.env.WHOLE_CHROMIUM }),
    { scope: 'worker' },
  ],
});

test('notifications are scheduled, listed, shown, cancelled and dismissed', async ({ page, context }) => {
  const lists = () =>
    page.evaluate(async () => ({
      scheduled: (await platform.notifications.listScheduledNotifications()).map(({ id }) => id),
      shown: await platform.notifications.listShownNotifications(),
    }));
  const schedule = (id: string, delay: number) =>
    page.evaluate(
      ([id, delay]) => {
        const text = { title: 'TanDry · Nhắc việc', body: 'Mở TanDry để kiểm tra.' };
        const notification = { id, ...text, data: { about: id }, channelId: 'tandry-reminders' };
        return platform.notifications.scheduleNotification(notification, new Date(Date.now() + delay));
      },
      [id, delay] as const,
    );
  const isReady = () => page.waitForFunction(() => 'platform' in globalThis);
  await page.goto('/dev/platform');
  await isReady();
  await context.grantPermissions(['notifications']);
  expect(await page.evaluate(() => platform.notifications.requestNotificationPermission())).toBe(true);

  await schedule('tomorrow', 86_400_000);
  await schedule('next-year', 365 * 86_400_000);
  await schedule('soon', 2_000);
  await page.reload();
  await isReady();
  expect((await lists()).scheduled.toSorted()).toEqual(['next-year', 'soon', 'tomorrow']);
  await expect.poll(lists).toEqual({
    scheduled: ['tomorrow', 'next-year'],
    shown: [{ id: 'soon', data: { about: 'soon' } }],
  });

  await page.evaluate(() => platform.notifications.cancelNotification('tomorrow'));
  await page.evaluate(() => platform.notifications.dismissNotification('soon'));
  expect(await lists()).toEqual({ scheduled: ['next-year'], shown: [] });
});
