import { randomUUID } from 'node:crypto';
import { expect } from '@playwright/test';
import { aBill, anAccount, aTransaction } from '../records';
import { signIn, test } from './test';

test('creates an account without Firebase and Google', async ({ phone, server }) => {
  await phone.start();
  await phone.press('Chưa có tài khoản? Đăng ký');
  await phone.type('Email', 'lan@tandry.test');
  await phone.press(/đồng ý/);
  await phone.press('Gửi mã xác thực');
  await phone.type('Mã xác thực 6 số', await server.codeFor('lan@tandry.test'));
  await phone.type('Mật khẩu mới', 'Pho-Bo-2026!');
  await phone.type('Nhập lại mật khẩu', 'Pho-Bo-2026!');
  await phone.press('Hoàn tất');
  await phone.press('Không đồng ý');
  await phone.press('Tiếp tục');
  await phone.see('Mình gọi bạn là gì?');
});

test('creates an account even if some requests fail', async ({ phone, server }) => {
  await phone.start();
  await phone.press('Chưa có tài khoản? Đăng ký');
  await phone.type('Email', 'lan@tandry.test');
  await phone.press(/đồng ý/);
  await phone.press('Gửi mã xác thực');
  const code = await server.codeFor('lan@tandry.test');
  await phone.press('Đổi email');
  server.injectFault({ on: 'POST /auth/v1/otp', fault: 429 });
  await phone.press('Gửi mã xác thực');
  await phone.press('Đóng');
  server.injectFault({ on: 'POST /auth/v1/verify', fault: 'lose-reply' });
  await phone.type('Mã xác thực 6 số', code);
  await phone.press('Đóng');
  await phone.press('Xác thực');
  await phone.see(/^Kết nối bị ngắt/);
  await phone.press('Đóng');
  await phone.press(/Gửi lại mã/);
  await phone.type('Mã xác thực 6 số', await server.codeFor('lan@tandry.test'));
  await phone.see('Mật khẩu mới');
});

test('keeps a photographed receipt after a restart', async ({ phone }) => {
  phone.paper = `
      QUÁN PHỞ THÌN
  Ngày: 02/03/2026 12:10
  Phở tái     2    45.000    90.000
  TỔNG CỘNG                  90.000`;
  await phone.start();
  await phone.press('Dùng trên thiết bị, không cần tài khoản');
  await phone.press('Chụp');
  await phone.press('Chụp hóa đơn');
  await phone.press('Kiểm tra và tạo giao dịch');
  await phone.press('Lưu giao dịch');
  await phone.see('Đã cất vào túi!');

  await phone.start('tandry:///transactions?month=2026-03');
  await phone.press(/PHỞ THÌN/);
  await phone.see('Phóng to ảnh hoá đơn');
});

test('decrypts stored data on Android 9', async ({ phone }) => {
  phone.apiLevel = 28;
  await phone.start();
  await phone.press('Dùng trên thiết bị, không cần tài khoản');
  await phone.press('Chi tiêu');
  await phone.press('Thêm giao dịch');
  await phone.type('Số tiền giao dịch', '45000');
  await phone.type('Nội dung giao dịch', 'Bún chả');
  await phone.press('Lưu giao dịch');
  await phone.see('Bún chả');

  await phone.start('tandry:///transactions');
  await phone.see('Bún chả');
});

test('hides an open dialog while the app is locked', async ({ phone, server }) => {
  await signIn(phone, server.addAccount());
  await phone.press('TanDry');
  await phone.press('Khóa ứng dụng');
  await expect.poll(() => phone.isOn('Khóa ứng dụng')).toBe(true);
  await phone.press('Đăng xuất');
  await phone.see('Đăng xuất?');

  phone.recognizesUser = false;
  await phone.leaveAppFor(30_000);
  await phone.see('TanDry đã khóa');
  await phone.press('Mở khóa TanDry');
  await phone.see('Chưa xác thực được. Kiểm tra khóa thiết bị và thử lại.');

  phone.recognizesUser = true;
  await phone.press('Mở khóa TanDry');
  await phone.see('Đăng xuất?');
  await phone.press('Đăng xuất');
  await phone.see('Chào mừng trở lại');
});

test('unlocks the app with a PIN on Android 10', async ({ phone, server }) => {
  phone.apiLevel = 29;
  phone.hasFingerprintReader = false;
  await signIn(phone, server.addAccount());
  await phone.press('TanDry');
  await phone.press('Khóa ứng dụng');
  await expect.poll(() => phone.isOn('Khóa ứng dụng')).toBe(true);
  await phone.leaveAppFor(30_000);
  await phone.press('Mở khóa TanDry');
  await phone.see('Khóa ứng dụng');
});

test('schedules a reminder one day before a bill is due', async ({ phone, server }) => {
  const account = server.addAccount();
  const morning = new Date();
  morning.setDate(morning.getDate() + 1);
  morning.setHours(9, 0, 0, 0);
  const dueAt = new Date(morning.getTime() + 86_400_000).toISOString();
  server.fill(account, { bills: [aBill({ id: randomUUID(), dueAt })] });
  await signIn(phone, account);
  await phone.press('Thông báo');
  await phone.press('Lịch nhắc thông minh');
  await expect.poll(() => [...phone.scheduledNotifications.values()]).toMatchObject([{ date: morning }]);
  await phone.press('Lịch nhắc thông minh');
  await expect.poll(() => phone.scheduledNotifications.size).toBe(0);
});

test('accepts a tap while the keyboard is open', async ({ phone, server }) => {
  const account = server.addAccount();
  server.fill(account, { accounts: [anAccount()] });
  await signIn(phone, account);
  phone.openLink('tandry:///budgets');
  await phone.press('Thêm túi');
  await phone.type('Tên túi', 'Nhà mới');
  await phone.press('Nhà cửa');
  await expect.poll(() => phone.isOn('Nhà cửa')).toBe(true);
});

test('closes the app when the user goes back from the home screen', async ({ phone, server }) => {
  await signIn(phone, server.addAccount());
  await phone.start('tandry:///budgets');
  await phone.press('Kế hoạch tháng');
  await phone.see('Kế hoạch ngân sách');
  await phone.back();
  await phone.see('Kế hoạch tháng');
  await phone.back();
  await phone.see('Hôm nay của bạn');
  await phone.back();
  await expect.poll(() => phone.isOpen).toBe(false);
});

test('does not render the screen again if nothing has changed', async ({ phone }) => {
  await phone.start();
  await phone.press('Dùng trên thiết bị, không cần tài khoản');
  for (const page of ['Chi tiêu', 'Dự định', 'Chụp']) {
    await phone.press(page);
    await phone.countFrames(500);
  }
  await phone.back();
  await expect.poll(() => phone.countFrames(500)).toBe(0);
});

test('can open other screens after one screen crashes', async ({ phone, server }) => {
  const account = server.addAccount();
  await signIn(phone, account);
  const cash = anAccount({ id: randomUUID() });
  const invalidTransaction = aTransaction({
    id: randomUUID(),
    accountId: cash.id,
    occurredAt: new Date().toISOString(),
  });
  server.fill(account, {
    accounts: [cash],
    transactions: [{ ...invalidTransaction, amount: null as never }],
  });
  await phone.start();
  await phone.see('Chưa hiện được trang này');
  await phone.press('TanDry');
  await phone.see('Sao lưu & khôi phục');
});

test('saves a transaction offline and sends it later', async ({ phone, server }) => {
  const account = server.addAccount();
  server.fill(account, { accounts: [anAccount()] });
  await signIn(phone, account);
  await expect.poll(() => server.countFeedSubscribers(account)).toBe(1);
  await phone.press('Chi tiêu');
  await phone.press('Thêm giao dịch');
  phone.online = false;
  await phone.type('Số tiền giao dịch', '45000');
  await phone.type('Nội dung giao dịch', 'Bún chả');
  await phone.press('Lưu giao dịch');
  await phone.see(/^1 thay đổi đã lưu trên thiết bị/);

  await phone.start('tandry:///transactions');
  await phone.see('Bún chả');
  expect(server.stored('transactions', account)).toEqual([]);
  phone.online = true;
  await phone.leaveAppFor(5000);
  await expect.poll(() => server.stored('transactions', account), { timeout: 20_000 }).toHaveLength(1);
});

test('accepts a backup file that was renamed', async ({ phone }) => {
  await phone.start();
  await phone.press('Dùng trên thiết bị, không cần tài khoản');
  await phone.press('Bạn');
  await phone.press(/^Sao lưu & khôi phục/);
  await phone.press('Tạo bản sao .tandry');
  await phone.type('Mật khẩu file', 'mật khẩu của Lan');
  await phone.type('Nhập lại', 'mật khẩu của Lan');
  await phone.press('Lưu an toàn');
  // The share sheet doesn't report whether the user chose a target.
  await phone.see(/Đã tạo bản sao trên máy.*Nếu bạn chưa chọn nơi lưu/);

  phone.sharedFile.name = 'ban-sao (1).tandry.txt';
  await phone.type('Mật khẩu bản sao mã hóa', 'mật khẩu của Lan');
  await phone.press('Chọn file JSON hoặc .tandry');
  await phone.see(/File hợp lệ/);
});
