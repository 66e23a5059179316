import { defineConfig } from '@playwright/test';

const workFolder = process.env.TANDRY_WORK || '.cache';

export default defineConfig({
  testDir: 'e2e',
  outputDir: `${workFolder}/e2e`,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: Number(process.env.JOURNEY_WORKERS ?? 3),
  timeout: 60_000,
  expect: { timeout: 10_000 },
  reporter: [['list'], ['json', { outputFile: `${workFolder}/e2e.json` }]],
  use: {
    baseURL: process.env.APP_URL,
    viewport: { width: 412, height: 892 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
    locale: 'vi-VN',
    timezoneId: 'Asia/Ho_Chi_Minh',
    ignoreHTTPSErrors: true,
    permissions: ['camera'],
    screenshot: 'only-on-failure',
    launchOptions: {
      executablePath: process.env.CHROMIUM,
      args: [
        '--use-fake-ui-for-media-stream',
        '--use-fake-device-for-media-stream',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        // Service workers need this too, because ignoreHTTPSErrors doesn't apply to them.
        '--ignore-certificate-errors',
      ],
    },
  },
});
