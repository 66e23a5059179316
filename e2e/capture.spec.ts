import { expect, type Page } from '@playwright/test';
import { emptyGuestFinance } from '@/src/ledger/guestFinance';
import type * as database from '@/src/platform/database';
import type * as files from '@/src/platform/files';
import { openAppWithRecords } from './openAppWithRecords';
import { receiptPhoto, test } from './receiptCamera';
import { test as signedInTest, signIn } from './testWithServer';

// Reading a photo is slow when the machine is busy.
test.describe.configure({ timeout: 150_000 });

declare const platform: { database: typeof database; files: typeof files };

const openCamera = (page: Page) => openAppWithRecords(page, emptyGuestFinance(), '/capture');
const captureButton = (page: Page) => page.getByRole('button', { name: 'Chụp hóa đơn' });
const reviewHeading = (page: Page) => page.getByRole('heading', { name: 'Kiểm tra hoá đơn' });

async function photoWithoutReceipt(page: Page) {
  const postcard = await page.context().newPage();
  await postcard.setContent('<h1>Chào từ Đà Lạt</h1><p>Ở đây lạnh, mà hoa nở khắp nơi. Hẹn gặp cả nhà!</p>');
  const buffer = await postcard.screenshot({ type: 'jpeg' });
  await postcard.close();
  return { name: 'postcard.jpg', mimeType: 'image/jpeg', buffer };
}

async function choosePhoto(page: Page, file: Awaited<ReturnType<typeof receiptPhoto>>) {
  const chooser = page.waitForEvent('filechooser');
  await page.getByRole('button', { name: /^Chọn (ảnh )?từ thư viện$/ }).click();
  await (await chooser).setFiles(file);
}

/** Returns the receipt drafts that are not saved as transactions yet, and whether their photos are stored. */
async function loadReceiptDrafts(page: Page) {
  await page.goto('/dev/platform');
  await page.waitForFunction(() => 'platform' in globalThis);
  return page.evaluate(async () => {
    const { openDatabase } = platform.database;
    const drafts = await (await openDatabase('tandry-sync.db')).all<{
      merchant: string;
      amount: number;
      photo: string;
    }>('SELECT merchant, amount, image_uri AS photo FROM pending_receipt_drafts');
    return Promise.all(
      drafts.map(async ({ photo, ...draft }) => ({
        ...draft,
        hasPhoto: ((await platform.files.getFileInfo(photo))?.size ?? 0) > 10_000,
      })),
    );
  });
}

test('fills the transaction form with the values from a receipt', async ({ page }) => {
  await openCamera(page);
  await captureButton(page).click();
  await reviewHeading(page).waitFor();
  await expect(reviewHeading(page)).toBeFocused();
  await expect(page.getByText('Đã đọc xong hoá đơn.')).toBeAttached();
  await expect(page.getByLabel('Tổng tiền hóa đơn')).toHaveValue('139.000');
  await expect(page.getByRole('button', { name: /^Ngày hóa đơn: 02.06.2025/ })).toBeVisible();
  await page.getByLabel('Tên cửa hàng hoặc nội dung hóa đơn').fill('Cà phê với Minh');

  await page.getByRole('button', { name: 'Kiểm tra và tạo giao dịch' }).click();
  await expect(page).toHaveURL(/\/transactions\/new\?.*receiptDraftId=/);
  const { searchParams } = new URL(page.url());
  expect(searchParams.get('title')).toBe('Cà phê với Minh');
  expect(searchParams.get('amount')).toBe('139000');
  expect(searchParams.get('receiptDraftId')).toBe(searchParams.get('captureDraftId'));
  expect(await loadReceiptDrafts(page)).toEqual([
    { merchant: 'Cà phê với Minh', amount: 139_000, hasPhoto: true },
  ]);
});

test('creates only one receipt draft even if the page is reloaded', async ({ page }) => {
  await openCamera(page);
  await captureButton(page).click();
  await page.getByText('TanDry đang đọc hoá đơn').waitFor();
  await page.reload();
  await captureButton(page).click();
  await reviewHeading(page).waitFor();
  await page.reload();
  await captureButton(page).click();
  await page.getByRole('button', { name: 'Kiểm tra và tạo giao dịch' }).click();
  await page.waitForURL(/receiptDraftId/);
  await page.reload();
  await expect(page).toHaveURL(/receiptDraftId/);
  expect(await loadReceiptDrafts(page)).toEqual([
    expect.objectContaining({ amount: 139_000, hasPhoto: true }),
  ]);
});

test('lets the user choose another photo if a photo is unreadable', async ({ page }) => {
  await openCamera(page);
  await choosePhoto(page, { name: 'half.jpg', mimeType: 'image/jpeg', buffer: Buffer.from([0xff, 0xd8, 1]) });
  await expect(page.getByText('Không đọc được ảnh đã chọn.')).toBeVisible();
  await page.getByRole('button', { name: 'Đã hiểu' }).click();

  await choosePhoto(page, await photoWithoutReceipt(page));
  await expect(page.getByRole('alert')).toHaveText('Không đọc được hóa đơn. Chụp lại hoặc chọn ảnh khác.');

  await choosePhoto(page, await receiptPhoto(page, 'supermarket'));
  await expect(page.getByLabel('Tổng tiền hóa đơn')).toHaveValue('287.300');
});

test('lets the user enter a receipt by hand without a camera', async ({ page, context }) => {
  await openCamera(page);
  // Granting an empty list of permissions makes the browser deny the camera.
  await context.clearPermissions();
  await context.grantPermissions([]);
  await page.reload();
  await page.getByRole('button', { name: 'Mở Cài đặt thiết bị' }).click();
  await expect(page.getByText('Hãy cho phép camera trong cài đặt của trình duyệt')).toBeVisible();
  await page.getByRole('button', { name: 'Nhập thủ công' }).click();
  await expect(page).toHaveURL('/transactions/new');
});

signedInTest(
  'lets signed-in users read a receipt with AI and save it without the photo',
  async ({ page, server }) => {
    server.settings.receiptReading = {
      isPurchaseDocument: true,
      merchant: 'Bún Chả Cô Hà',
      total: 85_000,
      date: new Date().toISOString().slice(0, 10),
      currency: 'VND',
      items: [],
      unreadable: false,
    };
    await signIn(page, server.addAccount());
    await page.goto('/capture');
    await choosePhoto(page, await photoWithoutReceipt(page));
    const consentDialog = page.getByRole('alertdialog', { name: 'Đọc kỹ hơn bằng AI?' });
    await consentDialog.getByRole('button', { name: 'Đồng ý' }).click();
    await expect(page.getByText('Đã đọc kỹ bằng AI', { exact: true })).toBeVisible();
    await expect(page.getByLabel('Tổng tiền hóa đơn')).toHaveValue('85.000');

    await page.getByRole('checkbox', { name: 'Đính kèm ảnh hóa đơn vào giao dịch' }).click();
    await page.getByRole('button', { name: 'Kiểm tra và tạo giao dịch' }).click();
    await expect(page).toHaveURL(/fromCapture=1/);
    expect(page.url()).not.toContain('receiptDraftId');
  },
);
