/*
 * Checks the English notice for a correct balance, an adjusted one, and one adjusted on the device
 * whose refresh failed. Differences of -5000 and 5000 both show ₫5,000, because the notice leaves
 * out the sign.
 */
import { reconciliationNoticeCopy } from './reconciliationNotice';

test.each([
  [{ difference: 0, local: true, refreshFailed: false }, 'Wallet reconciled.'],
  [
    { difference: -5000, local: false, refreshFailed: false },
    'Wallet reconciled with an adjustment of ₫5,000.',
  ],
  [
    { difference: 5000, local: true, refreshFailed: true },
    'Wallet reconciled with an adjustment of ₫5,000 on this device. Could not refresh the figures. Reconnect and refresh; do not submit the successful operation again.',
  ],
])('tells the user whether the wallet balance was adjusted: %j', (result, notice) => {
  expect(reconciliationNoticeCopy(result, 'en')).toBe(notice);
});
