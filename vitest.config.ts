import { playwright } from '@vitest/browser-playwright';
import { defineConfig } from 'vitest/config';
import { chromium } from './tools/chromium.mjs';

export default defineConfig({
  test: {
    projects: [
      {
        test: {
          name: 'site',
          include: ['site/**/*.test.ts', 'offline-bridge/**/*.test.ts'],
          browser: {
            enabled: true,
            headless: true,
            screenshotFailures: false,
            provider: playwright({ launchOptions: { executablePath: chromium() } }),
            instances: [{ browser: 'chromium' }],
          },
        },
      },
      { test: { name: 'preview', include: ['preview/**/*.test.ts'], environment: 'node' } },
    ],
  },
});
