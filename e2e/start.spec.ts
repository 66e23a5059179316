import { expect, test } from '@playwright/test';

test('every path without a room of its own leads somewhere sensible', async ({ page }) => {
  for (const [path, lands] of [
    ['/admin', '/login'],
    ['/cashflow-preview', '/login'],
    ['/weekly-story-preview', '/login'],
  ] as const) {
    await page.goto(path);
    await expect(page).toHaveURL(lands);
  }
});
