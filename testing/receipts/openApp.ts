import type { Browser, Page } from '@playwright/test';

/** Opens the app in a browser, and waits until it can recognize text in photos. */
export async function openApp(browser: Browser): Promise<Page> {
  const page = await browser.newPage({ baseURL: process.env.APP_URL });
  await page.goto('/dev/platform');
  await page.getByText('globalThis.platform').waitFor();
  await page.evaluate(() => platform.textReader.prepare());
  return page;
}
