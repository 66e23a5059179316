import type { Page } from '@playwright/test';

/** Writes values directly into the app's secret storage. */
export async function setSecrets(page: Page, secrets: Record<string, string>) {
  await page.goto('/dev/platform');
  await page.waitForFunction(() => 'platform' in globalThis);
  await page.evaluate(async (secretsToSet) => {
    for (const [key, value] of Object.entries(secretsToSet)) await platform.secrets.setSecret(key, value);
  }, secrets);
}
