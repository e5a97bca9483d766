import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromium } from './tools/browsers.mjs';

// A time zone far from the scene's, and not by whole hours: code that uses the device's clock instead fails its tests.
process.env.TZ = 'Pacific/Chatham';

export default defineConfig({
  test: {
    // A busy machine takes long to start the browser; this is read here, not in the project.
    browser: { connectTimeout: 300_000 },
    projects: [
      {
        test: {
          name: 'site',
          include: ['site/**/*.test.ts', 'offline-bridge/**/*.test.ts'],
          testTimeout: 60_000,
          hookTimeout: 60_000,
          setupFiles: ['testing/patience.ts'],
          expect: { poll: { timeout: 15_000 } },
          // A machine that is busy with other work may lose a race once.
          retry: process.env.CI ? 1 : 0,
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: chromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      // Every test opens a town of its own, so the files can share one reading of the server's code.
      {
        test: {
          name: 'preview',
          include: ['preview/**/*.test.ts'],
          environment: 'node',
          isolate: false,
          testTimeout: 60_000,
          hookTimeout: 60_000,
        },
      },
    ],
  },
});
