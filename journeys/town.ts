/** Gives every worker of the journeys its own server, and resets the data for every journey. */

import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { type BrowserContext, test as base, expect, type Page } from '@playwright/test';
import { hostScript } from '../preview/desktop/stand-in-host.ts';
import type { ReviewDecision } from '../site/records/review-records.ts';
import { decideAccount } from '../testing/decide-account.ts';
import { spareFirefox } from './engines/firefox.ts';

export interface Town {
  url: string;
  /** Signs in as a sample person, in the same way as the buttons of the preview page. */
  enter(page: Page, username: string, hash?: string): Promise<void>;
  /** The link in the newest e-mail to an address. */
  link(to: string): Promise<string>;
  /** Makes the next requests fail. `kind` is a name from the preview page. */
  trouble(kind: string, path?: string, times?: number): Promise<void>;
  /** An administrator approves or refuses an account, without using the pages. */
  decide(username: string, decision: ReviewDecision, message?: string): Promise<void>;
}

/** The address that a preview server prints when it is ready. */
const addressOf = (server: ChildProcessWithoutNullStreams): Promise<string> =>
  new Promise((resolve, reject) => {
    let said = '';
    server.stderr.on('data', (text) => process.stderr.write(text));
    server.stdout.on('data', (text) => {
      said += text;
      const url = /(http:\/\/[\d.:]+)\//.exec(said)?.[1];
      if (url) resolve(url);
    });
    server.on('error', reject).on('exit', () => reject(new Error('The preview server did not start.')));
  });

interface Watch {
  /** Uncaught errors on any page of the journey. If there are any at its end, it fails. */
  uncaught: string[];
}

export interface Edition {
  /** Opens every member page as the desktop edition shows it. */
  desktop: boolean;
}

export const test = base.extend<{ town: Town } & Watch & Edition, { server: string; pageScript: string }>({
  pageScript: ['', { scope: 'worker' }],
  browser: [
    async ({ browser, browserName }, use) => {
      if (browserName === 'firefox') spareFirefox(browser);
      await use(browser);
    },
    { scope: 'worker' },
  ],
  desktop: [false, { option: true }],
  server: [
    async ({ pageScript }, use) => {
      // Uses any free port. The server stops when its input closes, so also when this process is killed.
      const server = spawn('node', ['dist/preview/main.js', '--end-with-input'], {
        env: { ...process.env, PORT: '0', PRINTS: '.cache/prints', PAGE_SCRIPT: pageScript },
      });
      try {
        await use(await addressOf(server));
      } finally {
        server.kill();
      }
    },
    { scope: 'worker' },
  ],
  uncaught: [
    async ({ browser, context }, use) => {
      const uncaught: string[] = [];
      const watch = (watched: BrowserContext) =>
        watched.on('weberror', (failure) => uncaught.push(`${failure.page()?.url()}: ${failure.error().stack}`));
      watch(context);
      // Other people in the journey have browsers of their own.
      browser.on('context', watch);
      await use(uncaught);
      browser.off('context', watch);
      expect(uncaught, 'uncaught errors').toEqual([]);
    },
    { auto: true },
  ],
  baseURL: ({ server }, use) => use(server),
  town: async ({ server: url, request, desktop }, use) => {
    const post = async (path: string, form: Record<string, string> = {}) => {
      const answer = await request.post(`${url}/preview/${path}`, { form, maxRedirects: 0 });
      if (answer.status() >= 400) throw new Error(await answer.text());
    };
    await post('restart');
    await use({
      url,
      async enter(page, username, hash = '#/shows') {
        if (desktop) {
          const scripts = hostScript('object') + readFileSync('dist/offline-bridge.js', 'utf8');
          // The blank page between two visits has no storage that could be replaced.
          await page.addInitScript(`if (location.pathname.startsWith('/community/')) { ${scripts} }`);
        }
        // Leaves the page completely, so that no request of the person before is still running.
        await page.goto('about:blank');
        await page.request.post(`${url}/preview/sign-in`, { form: { username }, maxRedirects: 0 });
        await page.goto(`${url}/community/${hash}`);
      },
      async link(to) {
        const mails = (await (await request.get(`${url}/preview/mail`)).json()) as {
          to: string;
          href?: string;
          open?: boolean;
        }[];
        const mail = mails.find((one) => one.to === to && one.open && one.href);
        if (!mail?.href) throw new Error(`No mail with a good link for ${to}.`);
        return mail.href;
      },
      trouble: (kind, path = '', times = 1) => post('trouble', { kind, path, times: String(times) }),
      async decide(username, decision, message) {
        await post('sign-in', { username: 'sol' });
        const { csrf } = await (await request.get(`${url}/api/community/session`)).json();
        const call = async (method: string, path: string, data?: unknown) => {
          const answer = await request.fetch(`${url}/api/community${path}`, {
            method,
            data,
            headers: { 'X-CSRF-Token': csrf },
          });
          return { body: await answer.json() };
        };
        await decideAccount(call, username, decision, message);
      },
    });
  },
});

export { expect };
