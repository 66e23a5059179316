import { type BrowserContext, test as base, type Page } from '@playwright/test';
import { type FakeServer, startFakeServer } from '@/testing/server/startFakeServer';
import { appFiles } from '../scripts/serveApp.mjs';

interface SignedIn {
  /** Belongs to this journey alone, and hands out the app too: `page` is the first phone. */
  server: FakeServer;
  /** Opens the app on one more phone. */
  openPhone(): Promise<Page>;
  /** `test.use({ cashflow: true })` wakes the rooms that plan it. */
  cashflow: boolean;
}

/** For journeys of people with an account. */
export const test = base.extend<SignedIn>({
  cashflow: [false, { option: true }],

  server: async ({ cashflow }, use) => {
    const server = await startFakeServer({ app: appFiles(process.env.APP_FOLDER ?? '', { cashflow }) });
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

/** Signs in on a phone, as a person does who has used TanDry before and would rather not be counted. */
export async function signIn(phone: Page, { email, password }: { email: string; password: string }) {
  await phone.goto('/login');
  await phone.getByLabel('Email hoặc số điện thoại').fill(email);
  await phone.getByLabel('Mật khẩu', { exact: true }).fill(password);
  await phone.getByRole('button', { name: 'Đăng nhập', exact: true }).click();
  const refuse = phone.getByRole('button', { name: 'Không đồng ý' });
  await refuse.click();
  // Gone once the choice is kept: who leaves sooner is asked again.
  await refuse.waitFor({ state: 'detached' });
}
