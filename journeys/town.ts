/** A town of its own for every worker of the journeys, started anew for every journey. */
import { spawn } from 'node:child_process';
import { test as base, type Page } from '@playwright/test';

export interface Town {
  url: string;
  /** Signs in as a sample person, as the preview page's own buttons do. */
  enter(page: Page, username: string, hash?: string): Promise<void>;
  /** The newest mail to an address that holds a link. */
  link(to: string): Promise<string>;
  /** Makes the next calls fail: `kind` as the preview page names it. */
  trouble(kind: string, path?: string, times?: number): Promise<void>;
  decide(username: string, decision: string, message?: string): Promise<void>;
}

const first = Number(process.env.JOURNEY_PORT || 4300);

const listening = async (url: string): Promise<void> => {
  for (let tries = 0; tries < 100; tries++) {
    const answer = await fetch(`${url}/preview/mail`).catch(() => undefined);
    if (answer?.ok) return;
    await new Promise((resolve) => setTimeout(resolve, 100));
  }
  throw new Error('The preview server did not start.');
};

export const test = base.extend<{ town: Town }, { server: string }>({
  server: [
    // biome-ignore lint/correctness/noEmptyPattern: the runner reads the names it is asked for
    async ({}, use, { workerIndex }) => {
      const port = first + workerIndex;
      const server = spawn('node', ['dist/preview/main.js'], { env: { ...process.env, PORT: String(port) } });
      const url = `http://127.0.0.1:${port}`;
      await listening(url);
      await use(url);
      server.kill();
    },
    { scope: 'worker' },
  ],
  baseURL: ({ server }, use) => use(server),
  town: async ({ server: url, request }, use) => {
    const post = async (path: string, form: Record<string, string> = {}) => {
      const answer = await request.post(`${url}/preview/${path}`, { form, maxRedirects: 0 });
      if (answer.status() >= 400) throw new Error(await answer.text());
    };
    await post('restart');
    await use({
      url,
      async enter(page, username, hash = '#/shows') {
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
      decide: (username, decision, message = '') => post('decide', { username, decision, message }),
    });
  },
});

export { expect } from '@playwright/test';
