import { availableParallelism } from 'node:os';
import { defineConfig } from '@playwright/test';
import type { Edition } from './journeys/town.ts';
import { chromium, firefox, webkit } from './tools/browsers.mjs';

const inWebKit = 'engines/*.spec.ts';
const installedFirefox = firefox();

/** The journeys: what people do, played in real browsers against the built site. */
export default defineConfig<Edition>({
  testDir: 'journeys',
  outputDir: '.cache/journeys',
  fullyParallel: true,
  workers: Math.max(4, Math.floor(availableParallelism() * 0.75)),
  timeout: 60_000,
  retries: process.env.CI ? 1 : 0,
  expect: { timeout: 10_000 },
  use: {
    actionTimeout: 10_000,
    launchOptions: { executablePath: chromium() },
    timezoneId: 'America/New_York',
    // Recording takes a third of a journey's time; `--trace on` asks for it.
    trace: 'on-first-retry',
  },
  projects: [
    { name: 'site', testIgnore: inWebKit },
    // With the connection up, the bridge must change nothing.
    { name: 'desktop', testMatch: /production\/(?:guide|run-of-show|show-sheet)\.spec/, use: { desktop: true } },
    // The main roads, and whatever else is tagged so.
    ...(installedFirefox
      ? [
          {
            name: 'firefox',
            grep: /@firefox/,
            testIgnore: inWebKit,
            use: { browserName: 'firefox', ...installedFirefox },
          } as const,
        ]
      : []),
    ...(webkit() ? [{ name: 'webkit', testMatch: inWebKit }] : []),
  ],
});
