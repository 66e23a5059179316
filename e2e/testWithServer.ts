import { type BrowserContext, test as base, type Page } from '@playwright/test';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { createAppHandler } from '../scripts/serveApp.mjs';

interface ServerFixtures {
  /** A fake server for this test only. It also serves the app, which `page` opens. */
  server: FakeServer;
  /** Creates another browser context, which acts as a second phone. */
  openPhone(): Promise<Page>;
  /** Whether the app includes cash-flow planning: `test.use({ cashflow: true })`. */
  cashflow: boolean;
}

/** For tests of users who are signed in. */
export const test = base.extend<ServerFixtures>({
  cashflow: [false, { option: true }],

  server: async ({ cashflow }, use) => {
    const server = await startFakeServer({
      app: createAppHandler(process.env.APP_FOLDER ?? '', { cashflow }),
    });
    await use(server);
    await server.stop();
  },

  baseURL: ({ server }, use) => use(server.address),

  openPhone: async ({ browser }, use) => {
    const phones: BrowserContext[] = [];
    await use(async () => {
      const phone = await browser.newContext();
      phones.push(phone);
      return phone.newPage();
    });
    for (const phone of phones) await phone.close();
  },
});

/** Signs in as an existing user and declines analytics. */
export async function signIn(phone: Page, { email, password }: { email: string; password: string }) {
  await phone.goto('/login');
  await phone.getByLabel('Email hoặc số điện thoại').fill(email);
  await phone.getByLabel('Mật khẩu', { exact: true }).fill(password);
  await phone.getByRole('button', { name: 'Đăng nhập', exact: true }).click();
  const declineButton = phone.getByRole('button', { name: 'Không đồng ý' });
  await declineButton.click();
  // The sheet closes after the choice is saved. If a test continued earlier, the app would ask again.
  await declineButton.waitFor({ state: 'detached' });
}
