import { defineConfig } from '@playwright/test';

const work = process.env.TANDRY_WORK || '.cache';

/** For journeys without a browser, in the bundle that goes onto phones. */
export default defineConfig({
  outputDir: `${work}/phones`,
  fullyParallel: true,
  forbidOnly: Boolean(process.env.CI),
  workers: Number(process.env.JOURNEY_WORKERS ?? 3),
  timeout: 60_000,
  reporter: [['list'], ['json', { outputFile: `${work}/phones.json` }]],
});
