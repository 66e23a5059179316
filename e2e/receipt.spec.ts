import { expect, type Locator, type Page } from '@playwright/test';
import { emptyGuestFinance } from '@/src/sync/guestFinance';
import { anAccount } from '@/testing/records';
import { fillDevice } from './fillDevice';
import { receiptPhoto } from './receiptCamera';
import { signIn, test } from './signedIn';

const button = (page: Page, name: string | RegExp) => page.getByRole('button', { name });
const save = (page: Page) => button(page, 'Lưu giao dịch');
const photo = (page: Page) => button(page, 'Phóng to ảnh hoá đơn');
const notSaved = /^Chưa hoàn tất lưu hóa đơn/;

/** As a finger does it that has learned on a mouse. */
async function doubleTap(target: Locator) {
  await expect(target).toBeEnabled();
  const { x, y, width, height } = (await target.boundingBox())!;
  const { touchscreen } = target.page();
  await touchscreen.tap(x + width / 2, y + height / 2);
  await touchscreen.tap(x + width / 2, y + height / 2);
}

/** From a picture in the gallery to the form of its transaction. */
async function capture(page: Page, name: string) {
  await page.goto('/capture');
  const chooser = page.waitForEvent('filechooser');
  await button(page, /^Chọn (ảnh )?từ thư viện$/).click();
  await (await chooser).setFiles(await receiptPhoto(page, name));
  await button(page, 'Kiểm tra và tạo giao dịch').click();
  await page.waitForURL(/receiptDraftId/);
}

test('a picture becomes a transaction that keeps its photo on the device, whenever the page is reloaded', async ({
  page,
}) => {
  await fillDevice(page, emptyGuestFinance());
  await capture(page, 'supermarket');
  await page.reload();
  await expect(page.getByLabel('Số tiền giao dịch')).toHaveValue('287.300');
  await doubleTap(save(page));
  await expect(page.getByText('Đã cất vào túi!')).toBeVisible();
  await page.reload();
  await button(page, 'Xem giao dịch').click();
  await expect(photo(page)).toBeVisible();
  await page.reload();
  await expect(photo(page)).toBeVisible();
  await expect(page.getByText('Mì trứng sợi nhỏ 500g × 3')).toBeVisible();

  await page.goto('/transactions?month=2025-03');
  await expect(button(page, /SIÊU THỊ MINH TÂM/)).toHaveCount(1);
});

test('with an account a receipt is saved once, whatever goes wrong, and corrected where it stands', async ({
  page,
  server,
}) => {
  const account = server.addAccount();
  server.fill(account, { accounts: [anAccount({ id: 'a1b2c3d4-0000-4000-8000-000000000001' })] });
  await signIn(page, account);
  await capture(page, 'supermarket');

  server.cutOff();
  await save(page).click();
  await expect(page.getByText(notSaved)).toBeVisible();
  server.bringBack();
  server.misbehave({ on: 'POST /storage/v1/object/tandry-media/*', trouble: 'lose-answer' });
  server.misbehave({ on: 'POST /v1/transactions', trouble: 'lose-answer' });
  await page.reload();
  await doubleTap(save(page));
  await expect(page.getByText(notSaved)).toBeVisible();
  await page.reload();
  await button(page, 'Kiểm tra để sửa yêu cầu').click();
  await expect(page.getByText(/^Giao dịch đã được lưu. Nhấn thử lại/)).toBeVisible();
  await doubleTap(button(page, 'Thử lại yêu cầu cũ'));
  await button(page, 'Xem giao dịch').click();
  await expect(photo(page)).toBeVisible();
  expect(server.stored('transactions', account)).toHaveLength(1);
  expect(server.stored('files', account)).toHaveLength(1);

  await button(page, 'Sửa').click();
  await page.getByLabel('Tên sản phẩm 2').fill('Mì trứng');
  await page.getByLabel('Số lượng sản phẩm 2').fill('2');
  await doubleTap(button(page, 'Lưu thay đổi'));
  await expect(page.getByText('Mì trứng × 2')).toBeVisible();
  await page.reload();
  await expect(page.getByText('Mì trứng × 2')).toBeVisible();
  const item = { name: 'Mì trứng', quantity: 2, unitPrice: 18_500, total: 37_000 };
  expect(server.stored('receipts', account)).toMatchObject([
    { version: 2, lineItems: [{}, item, {}, {}, {}] },
  ]);

  await capture(page, 'supermarket');
  await save(page).click();
  const question = page.getByRole('dialog').filter({ hasText: 'Hoá đơn này đã được lưu' });
  await expect(question).toBeVisible();
  await page.keyboard.press('Escape');
  await expect(question).toHaveCount(0);
  await save(page).click();
  await question.getByRole('button', { name: 'Xem hoá đơn đã lưu' }).click();
  await expect(page).toHaveURL(`/receipts/${server.stored('receipts', account)[0]!.id}`);
  expect(server.stored('transactions', account)).toHaveLength(1);
});

test('a form that is left and opened again while it saves does not save twice', async ({ page, server }) => {
  const account = server.addAccount();
  server.fill(account, { accounts: [anAccount({ id: 'a1b2c3d4-0000-4000-8000-000000000001' })] });
  await signIn(page, account);
  await capture(page, 'cafe');
  server.misbehave({ on: 'POST /v1/receipts/duplicates', trouble: { late: 3000 } });
  await save(page).click();
  await page.goBack();
  await page.goForward();
  await save(page).click();
  await expect(page.getByText('Đã cất vào túi!')).toBeVisible();
  expect(server.stored('receipts', account)).toHaveLength(1);
});
