import { defineConfig } from '@playwright/test';
import { chromium } from './tools/chromium.mjs';

/** The journeys: what people do, played in a real browser against the built site. */
const first = Number(process.env.JOURNEY_PORT || 4300);

export default defineConfig({
  testDir: 'journeys',
  outputDir: '.cache/journeys',
  fullyParallel: true,
  workers: process.env.CI ? 4 : 4,
  timeout: 60_000,
  use: {
    launchOptions: { executablePath: chromium() },
    timezoneId: 'America/New_York',
    trace: 'retain-on-failure',
  },
  metadata: { first },
});
