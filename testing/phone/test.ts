import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import { Script } from 'node:vm';
import { test as base, expect } from '@playwright/test';
import { type FakeServer, startFakeServer } from '../server/startFakeServer';
import type { AndroidBundle } from './app';
import { findOfferedModules } from './offered';
import { Phone } from './phone';

interface PhoneFixtures {
  server: FakeServer;
  /** A new phone on which TanDry is installed but not started. */
  phone: Phone;
}

export const test = base.extend<PhoneFixtures, { build: AndroidBundle }>({
  build: [
    // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixture names from it
    async ({}, use) => {
      const readBundleFile = (name: string) =>
        readFileSync(join(process.env.PHONE_BUILD ?? '', name), 'utf8');
      const script = new Script(readBundleFile('app.js'), { filename: 'app.js' });
      await use({ script, ...findOfferedModules(JSON.parse(readBundleFile('linked.json'))) });
    },
    { scope: 'worker' },
  ],

  // biome-ignore lint/correctness/noEmptyPattern: Playwright reads the fixture names from it
  server: async ({}, use) => {
    const server = await startFakeServer();
    await use(server);
    await server.stop();
  },

  phone: async ({ build, server }, use, testInfo) => {
    const phone = new Phone(build, testInfo.outputPath('phone'), server);
    await use(phone);
    phone.kill();
    if (phone.crashError) throw phone.crashError;
    expect(phone.cacheableUrls).toEqual([]);
  },
});

/** Signs in with an existing account and doesn't allow analytics. */
export async function signIn(phone: Phone, { email, password }: { email: string; password: string }) {
  await phone.start('tandry:///login');
  await phone.type('Email hoặc số điện thoại', email);
  await phone.type('Mật khẩu', password);
  await phone.press('Đăng nhập');
  await phone.press('Không đồng ý');
  await phone.see('Hôm nay của bạn');
}
