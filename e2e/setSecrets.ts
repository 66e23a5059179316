import type { Page } from '@playwright/test';

/** Changes what the phone remembers, as a developer would. */
export async function setSecrets(page: Page, secrets: Record<string, string>) {
  await page.goto('/dev/platform');
  await page.waitForFunction(() => 'platform' in globalThis);
  await page.evaluate(async (all) => {
    for (const [key, value] of Object.entries(all)) await platform.secrets.setSecret(key, value);
  }, secrets);
}
