import type { Page } from '@playwright/test';
import type { GuestFinance } from '@/src/ledger/guestFinance';

/** Opens the app in device-only mode with the records in `document`. All other records on the device are deleted. */
export async function openAppWithRecords(page: Page, document: GuestFinance, path = '/'): Promise<void> {
  await page.goto('/dev/fill');
  await page.getByText('fillDevice').waitFor();
  await page.evaluate((finances) => globalThis.fillDevice(finances), document);
  await page.goto(path);
}
