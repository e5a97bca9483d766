import { availableParallelism } from 'node:os';
import { defineConfig, type Project } from '@playwright/test';
import type { Edition } from './journeys/town.ts';
import { chromium, firefox, webkit } from './tools/browsers.mjs';

const webkitsOwn = 'engines/*.spec.ts';
const projects: Project<Edition>[] = [
  { name: 'site', testIgnore: webkitsOwn },
  // These journeys must give the same result with the bridge, as long as there is a connection.
  { name: 'desktop', testMatch: /production\/(?:guide|run-of-show|show-sheet)\.spec/, use: { desktop: true } },
];
const foundFirefox = firefox();
if (foundFirefox) {
  const use = { browserName: 'firefox', ...foundFirefox } as const;
  projects.push({ name: 'firefox', grep: /@firefox/, testIgnore: webkitsOwn, use });
}
// WebKit paints without a graphics card, which takes long on a busy machine.
if (webkit()) projects.push({ name: 'webkit', testMatch: webkitsOwn, timeout: 180_000 });

/** The journeys: tests that do what people do, in real browsers and on the built site. */
export default defineConfig<Edition>({
  testDir: 'journeys',
  outputDir: '.cache/journeys',
  fullyParallel: true,
  workers: Math.max(4, Math.floor(availableParallelism() * 0.75)),
  timeout: 60_000,
  retries: process.env.CI ? 1 : 0,
  expect: { timeout: 10_000 },
  projects,
  use: {
    actionTimeout: 10_000,
    launchOptions: { executablePath: chromium() },
    timezoneId: 'America/New_York',
    // Recording a trace takes a third of a journey's time. `--trace on` records all of them.
    trace: 'on-first-retry',
  },
});
