import type { Page } from '@playwright/test';
import type { GuestFinance } from '@/src/ledger/guestFinance';

/** Opens the app in device-only mode. Before that, replaces all records on the device with those in `document`. */
export async function openAppWithRecords(page: Page, document: GuestFinance, path = '/'): Promise<void> {
  await page.goto('/dev/fill');
  await page.getByText('fillDevice').waitFor();
  await page.evaluate((finances) => globalThis.fillDevice(finances), document);
  await page.goto(path);
}
