import { type BrowserContext, test as base, type Page } from '@playwright/test';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { createAppHandler } from '../scripts/serveApp.mjs';

interface ServerFixtures {
  /** The fake server of this test. It also serves the app. */
  server: FakeServer;
  /** Opens a page in a new browser context, which acts as another phone. */
  openPhone(): Promise<Page>;
  /** Whether the app shows the cash-flow screens. The default is false. */
  hasCashflowScreens: boolean;
}

/** For tests with a signed-in user and a fake server. */
export const test = base.extend<ServerFixtures>({
  hasCashflowScreens: [false, { option: true }],

  server: async ({ hasCashflowScreens }, use) => {
    const server = await startFakeServer({
      app: createAppHandler(process.env.APP_FOLDER ?? '', { hasCashflowScreens }),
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

/** Signs in with an existing account and doesn't allow analytics. */
export async function signIn(phone: Page, { email, password }: { email: string; password: string }) {
  await phone.goto('/login');
  await phone.getByLabel('Email hoặc số điện thoại').fill(email);
  await phone.getByLabel('Mật khẩu', { exact: true }).fill(password);
  await phone.getByRole('button', { name: 'Đăng nhập', exact: true }).click();
  const declineButton = phone.getByRole('button', { name: 'Không đồng ý' });
  await declineButton.click();
  // Waits until the app has saved the user's choice.
  await declineButton.waitFor({ state: 'detached' });
}
