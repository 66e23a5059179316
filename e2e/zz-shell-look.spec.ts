import { randomUUID } from 'node:crypto';
import { signIn, test } from './signedIn';

const looks = [
  ['light', 'vi'],
  ['dark', 'en'],
] as const;

for (const [theme, language] of looks) {
  test(`look ${theme}`, async ({ page, server }) => {
    page.on('console', (m) => ['error', 'warning'].includes(m.type()) && console.log(m.type(), m.text().slice(0, 300)));
    page.on('pageerror', (e) => console.log('ERR', String(e.stack).slice(0, 600)));
    const shot = (name: string) => page.screenshot({ path: `/tmp/shell/shots/${name}-${theme}-${language}.png` });
    const look = { version: 1, themeMode: theme, languageMode: language };
    const secret = (name: string, value: string | null) =>
      page.evaluate(([n, v]) => (v === null ? globalThis.platform.secrets.deleteSecret(n) : globalThis.platform.secrets.setSecret(n, v)), [name, value] as [string, string]);
    const account = server.addAccount();
    await page.goto('/login');
    await page.getByLabel('Email hoặc số điện thoại').fill(account.email);
    await page.getByLabel('Mật khẩu', { exact: true }).fill(account.password);
    await page.getByRole('button', { name: 'Đăng nhập', exact: true }).click();
    await page.getByRole('button', { name: 'Không đồng ý' }).waitFor();
    await page.goto('/dev/platform');
    await page.getByText('globalThis.platform').waitFor();
    await secret('tandry_device_appearance_v1', JSON.stringify(look));
    await page.goto('/');
    await page.getByRole('button', { name: /Không đồng ý|Decline/ }).waitFor();
    await page.waitForTimeout(500);
    await shot('consent');
    await page.getByRole('button', { name: /Không đồng ý|Decline/ }).click();

    const item = { id: randomUUID(), revision: 1, severity: 'critical', starts_at: '2020-01-01T00:00:00Z', ends_at: null, blocking: false, dismissible: true, notify: false, title: 'Lịch nghỉ Tết của ngân hàng', body: 'Chuyển khoản nhanh có thể chậm từ 28 đến mồng 2 Tết. TanDry vẫn ghi chép như thường.', cta_label: null, cta_route: '/bills', cta_url: null };
    server.settings.announcements = [item, { ...item, id: randomUUID(), severity: 'warning', title: 'Có gì mới' }];
    await page.reload();
    await page.getByText('Lịch nghỉ Tết').waitFor();
    await page.waitForTimeout(500);
    await shot('news');

    server.settings.announcements = [{ ...item, blocking: true, title: '', ends_at: '2099-01-01T00:00:00Z', body: 'Đang nâng cấp máy chủ.' }];
    await page.reload();
    await page.getByText('Đang nâng cấp').waitFor();
    await shot('maintenance');
    server.settings.announcements = [];
    await page.getByRole('button', { name: /Thử lại|Retry|Try again/ }).click();
    await page.getByRole('tab').first().waitFor();

    await page.goto('/dev/platform');
    await page.getByText('globalThis.platform').waitFor();
    const lockKey = `tandry_device_lock_${account.id.replace(/-/g, '_')}`;
    await secret(lockKey, 'enabled');
    await page.goto('/');
    await page.getByText(/TanDry đã khóa|TanDry is locked/).waitFor();
    await page.getByRole('button', { name: /Mở khóa|Unlock/ }).click();
    await page.waitForTimeout(500);
    await shot('lock');
    console.log(await page.locator('body').ariaSnapshot());
    await page.goto('/dev/platform');
    await page.waitForFunction(() => 'platform' in globalThis);
    await secret(lockKey, null);

    // another tab
    await page.goto('/');
    await page.getByRole('tab').first().waitFor();
    const second = await page.context().newPage();
    await second.goto('/');
    await second.getByText(/thẻ khác|another tab/).waitFor();
    await second.screenshot({ path: `/tmp/shell/shots/busy-${theme}-${language}.png` });
    await page.close();
    await second.getByRole('tab').first().waitFor();
    console.log('second tab opened');
  });
}

test('staff and offline', async ({ page, server }) => {
  const shot = (name: string) => page.screenshot({ path: `/tmp/shell/shots/${name}.png` });
  const staff = server.addAccount({ staff: true });
  await page.goto('/login');
  await page.getByLabel('Email hoặc số điện thoại').fill(staff.email);
  await page.getByLabel('Mật khẩu', { exact: true }).fill(staff.password);
  await page.getByRole('button', { name: 'Đăng nhập', exact: true }).click();
  await page.getByRole('button', { name: 'Dùng tài khoản khác' }).waitFor();
  await shot('refused');
  await page.getByRole('button', { name: 'Dùng tài khoản khác' }).click();
  await page.waitForTimeout(500);
  await shot('after-refused');
  console.log(page.url());
  const account = server.addAccount();
  await signIn(page, account);
  await page.getByRole('tab').first().waitFor();
  console.log(page.url());
  await page.goto('/dev/platform');
  await page.waitForFunction(() => 'platform' in globalThis);
  await page.evaluate((n) => globalThis.platform.secrets.deleteSecret(n), `tandry_mobile_access_v1_${account.id}`);
  server.cutOff();
  await page.goto('/');
  await page.getByText('Chưa xác minh được quyền truy cập').waitFor();
  await shot('unverified');
  server.bringBack();
  await page.getByRole('button', { name: 'Thử lại' }).click();
  await page.getByRole('tab').first().waitFor();
});
