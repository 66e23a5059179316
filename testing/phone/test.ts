import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Script } from 'node:vm';
import { test as base, expect } from '@playwright/test';
import { type FakeServer, startFakeServer } from '../server/startFakeServer';
import type { Build } from './app';
import { offeredModules } from './offered';
import { Phone } from './phone';

interface OnPhone {
  server: FakeServer;
  /** New, with TanDry installed and not yet opened. */
  phone: Phone;
}

export const test = base.extend<OnPhone, { build: Build }>({
  build: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what is needed
    async ({}, use) => {
      const read = (name: string) => readFileSync(join(process.env.PHONE_BUILD ?? '', name), 'utf8');
      const script = new Script(read('app.js'), { filename: 'app.js' });
      await use({ script, ...offeredModules(JSON.parse(read('linked.json'))) });
    },
    { scope: 'worker' },
  ],

  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads from it what is needed
  server: async ({}, use) => {
    const server = await startFakeServer();
    await use(server);
    await server.stop();
  },

  phone: async ({ build, server }, use, testInfo) => {
    const phone = new Phone(build, testInfo.outputPath('phone'), server);
    await use(phone);
    phone.kill();
    if (phone.fault) throw phone.fault;
    expect(phone.copies).toEqual([]);
  },
});

/** Signs in as a person does who has used TanDry before and would rather not be counted. */
export async function signIn(phone: Phone, { email, password }: { email: string; password: string }) {
  await phone.start('tandry:///login');
  await phone.type('Email hoặc số điện thoại', email);
  await phone.type('Mật khẩu', password);
  await phone.press('Đăng nhập');
  await phone.press('Không đồng ý');
  await phone.see('Hôm nay của bạn');
}
