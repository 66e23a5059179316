import type { Page } from '@playwright/test';
import type { GuestFinance } from '@/src/ledger/guestFinance';

/** Opens the app for somebody who keeps this document on the device, without an account. */
export async function fillDevice(page: Page, document: GuestFinance, path = '/'): Promise<void> {
  await page.goto('/dev/fill');
  await page.getByText('fillDevice').waitFor();
  await page.evaluate((life) => globalThis.fillDevice(life), document);
  await page.goto(path);
}
