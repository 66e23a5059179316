import { expect } from '@playwright/test';
import { TandryApiClient } from '@/src/session/apiClient';
import { signIn, test } from './signedIn';

test('a change made on two phones waits until the person has chosen', async ({ page, server }) => {
  const account = server.addAccount();
  const { access_token: token } = server.signIn(account);
  const other = new TandryApiClient(server.address);
  const wallet = { name: 'Ví', kind: 'cash', currencyCode: 'VND', openingBalance: 0 };
  await other.createAccount(token, wallet, 'from elsewhere');
  const stored = () => server.stored('wallets', account)[0]!;

  await signIn(page, account);
  await page.goto('/accounts');
  await page.getByRole('button', { name: /^Ví/ }).first().click();
  await page.getByRole('button', { name: 'Sửa ví' }).click();
  await page.getByLabel('Tên tài khoản').fill('Ví của tôi');
  await other.updateAccount(token, stored().id, { expectedVersion: 1, name: 'Ví chung' });
  server.cutOff();
  await page.getByRole('button', { name: 'Lưu thay đổi' }).click();
  const waiting = page.getByRole('button', { name: '1 thay đổi đã lưu, chờ đồng bộ' });
  await expect(waiting).toBeVisible();
  server.bringBack();
  await waiting.click();

  await page.getByRole('button', { name: /^1 thay đổi cần kiểm tra/ }).click();
  await page.getByRole('button', { name: 'Xem và chỉnh sửa' }).click();
  const change = page.getByLabel('Dữ liệu thay đổi: Cập nhật tài khoản');
  await change.fill((await change.inputValue()).replace('"expectedVersion": 1', '"expectedVersion": 2'));
  expect(stored().name).toBe('Ví chung');
  await page.getByRole('button', { name: 'Gửi lại thay đổi' }).click();
  await expect(page.getByText('Không còn thay đổi nào cần đối chiếu.')).toBeVisible();
  await expect.poll(() => stored().name).toBe('Ví của tôi');
});
