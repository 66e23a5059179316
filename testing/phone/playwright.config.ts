import { defineConfig } from '@playwright/test';

const workFolder = process.env.TANDRY_WORK || '.cache';

/** Configures the tests of the Android app, which run without a browser. */
export default defineConfig({
  outputDir: `${workFolder}/android-tests`,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: Number(process.env.JOURNEY_WORKERS ?? 3),
  timeout: 60_000,
  reporter: [['list'], ['json', { outputFile: `${workFolder}/android-tests.json` }]],
});
