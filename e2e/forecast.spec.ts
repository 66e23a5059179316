import { randomUUID } from 'node:crypto';
import { type BrowserContext, expect, type Page } from '@playwright/test';
import type { TransactionKind } from '@/src/ledger/records';
import { anAccount, aTransaction } from '@/testing/records';
import type { FakeServer } from '@/testing/server/startFakeServer';
import { signIn, test } from './testWithServer';

const now = '2026-05-12T08:00:00.000Z';

/** About two and a half months with a meal every day, a salary on the 25th, and rent on the 28th. */
function sampleFinances() {
  const bank = anAccount({ id: randomUUID(), openingBalance: 1_200_000 });
  const transactionOn = (month: string, day: number, amount: number, kind: TransactionKind = 'expense') =>
    aTransaction({
      id: randomUUID(),
      accountId: bank.id,
      amount,
      kind,
      occurredAt: `${month}-${String(day).padStart(2, '0')}T05:00:00.000Z`,
    });
  const allTransactions = ['2026-03', '2026-04', '2026-05'].flatMap((month) => [
    ...Array.from({ length: 30 }, (_, index) => transactionOn(month, index + 1, 100_000)),
    transactionOn(month, 25, 9_000_000, 'income'),
    transactionOn(month, 28, 4_000_000),
  ]);
  return { accounts: [bank], transactions: allTransactions.filter(({ occurredAt }) => occurredAt < now) };
}

async function openHome(page: Page, context: BrowserContext, server: FakeServer) {
  await context.clock.install({ time: now });
  const account = server.addAccount();
  server.fill(account, sampleFinances());
  await signIn(page, account);
  await expect(forecastCard(page)).toContainText('7.200.000 ₫');
}

const forecastCard = (page: Page) => page.getByRole('button', { name: /^Xem chi tiết dự báo/ });
const amountBelow = (page: Page, label: string) =>
  page.getByText(label, { exact: true }).locator('xpath=following-sibling::*[1]');

test('shows how a planned purchase changes the balance forecast', async ({ page, server, context }) => {
  await openHome(page, context, server);
  await forecastCard(page).click();
  await expect(amountBelow(page, 'Số dư hiện tại')).toHaveText('4.000.000 ₫');
  await expect(amountBelow(page, 'Số dư thấp nhất')).toHaveText('2.800.000 ₫');

  const amount = page.getByLabel('Số tiền dự định chi');
  await amount.pressSequentially('3000000');
  await expect(page.getByText('Sau khi mua, cuối tháng còn khoảng 4.200.000 ₫.')).toBeVisible();
  await expect(page.getByText('Dự báo số dư âm từ 23/05')).toBeVisible();
  await expect(page.getByRole('img', { name: /Chạm 0 ₫ ngày 23\/05/ })).toBeVisible();
  await page.getByRole('button', { name: 'Bỏ kịch bản' }).click();
  await expect(amount).toHaveValue('');
  await expect(page.getByRole('img', { name: /Thấp nhất 24\/05/ })).toBeVisible();

  await page.getByRole('button', { name: 'Quay lại' }).click();
  await page.getByRole('button', { name: 'Ẩn số dư' }).click();
  await expect(forecastCard(page)).toContainText('••••••');
  await forecastCard(page).click();
  await expect(page.getByText('Số tiền đang được ẩn')).toBeVisible();
  await expect(amountBelow(page, 'Số dư hiện tại')).toHaveText('••••••');
});

test('shows the forecast when the device is online again', async ({ page, server, context }) => {
  await openHome(page, context, server);

  server.goOffline();
  await page.reload();
  await expect(page.getByText('Chưa tính được dự báo.')).toBeVisible();
  server.goOnline();
  await context.clock.runFor(31_000);
  await expect(forecastCard(page)).toContainText('7.200.000 ₫');

  server.goOffline();
  await page.goto('/forecast');
  await page.getByRole('button', { name: 'Thử lại' }).click();
  await expect(page.getByText('Không tải được dự báo')).toBeVisible();
  server.goOnline();
  await context.clock.runFor(31_000);
  await expect(amountBelow(page, 'Số dư hiện tại')).toHaveText('4.000.000 ₫');
  await page.getByRole('button', { name: 'Quay lại' }).click();
  await expect(page).toHaveURL('/');
});
