/**
 * Runs journeys in WebKit, the engine of every iPhone, as Linux packages provide it: a window on an invisible screen,
 * controlled through the W3C's WebDriver protocol.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { writeFileSync } from 'node:fs';
import { freePort } from '../../tools/free-port.mjs';
import { test as base, expect, type Town } from '../town.ts';

/** Without a graphics card, a page full of pictures takes seconds to paint. */
const patience = 30_000;

/** Collects uncaught errors, which are kept while the tab goes from page to page. */
const noteErrors = () => {
  const note = (words: unknown) =>
    sessionStorage.setItem('uncaught', `${sessionStorage.getItem('uncaught') ?? ''}${location.href}: ${words}\n`);
  addEventListener('error', ({ message }) => {
    // The engine reports a layout that needs one more frame in this way.
    if (!message.startsWith('ResizeObserver loop')) note(message);
  });
  addEventListener('unhandledrejection', ({ reason }) => note(reason));
};

/** Finds what people would press, fill or choose by its name, in the open dialog if there is one. */
const named = async ({ name, option }: { name: string; option?: string }): Promise<Element | null | undefined> => {
  const isCalled = (words: string) => (one: Element) => {
    // The options of a field inside its label do not belong to the name.
    const choices = one instanceof HTMLLabelElement && one.control?.textContent;
    const label = one.ariaLabel || one.textContent.replace(choices || '', '');
    return label.replace(/\s+/g, ' ').trim() === words;
  };
  const around = document.querySelector('dialog:modal') ?? document;
  const found = [...around.querySelectorAll('a, button, summary, label, [role=option], [aria-label]')]
    .filter((one) => one.checkVisibility())
    .find(isCalled(name));
  const target = found instanceof HTMLLabelElement ? found.control : found;
  target?.scrollIntoView({ block: 'center', behavior: 'instant' });
  // Waits until the element stops moving, so that a press does not miss it.
  for (let top: number | undefined; target && top !== target.getBoundingClientRect().top; ) {
    top = target.getBoundingClientRect().top;
    await new Promise(requestAnimationFrame);
  }
  return option && target ? [...target.querySelectorAll('option')].find(isCalled(option)) : target;
};

// biome-ignore lint/performance/useDomNodeTextContent: hidden text must not count
const wordsInSight = (): string => document.body.innerText;

const openWebKit = async (town: Town, { width, height }: { width: number; height: number }) => {
  const screen = spawn('Xvfb', ['-displayfd', '3', '-screen', '0', `${width}x${height}x24`], {
    stdio: ['ignore', 'ignore', 'ignore', 'pipe'],
  });
  const [display] = await once(screen.stdio[3] as NodeJS.ReadableStream, 'data');
  const env = {
    ...process.env,
    DISPLAY: `:${String(display).trim()}`,
    LIBGL_ALWAYS_SOFTWARE: '1',
    TZ: 'America/New_York',
  };
  // Without a window manager, a window does not fill the screen.
  const windows = spawn('openbox', { stdio: 'ignore', env });
  const port = await freePort();
  const driver = spawn('WebKitWebDriver', [`--port=${port}`], { stdio: 'ignore', env });
  const end = () => {
    for (const program of [driver, windows, screen]) program.kill();
  };
  process.once('exit', end);

  const call = async (method: 'GET' | 'POST' | 'DELETE', path: string, values?: object) => {
    const answer = await fetch(`http://127.0.0.1:${port}/${path}`, { method, body: JSON.stringify(values) ?? null });
    const { value } = await answer.json();
    if (!answer.ok) throw new Error(`${value.error}: ${value.message}`);
    return value;
  };
  await expect(() => call('GET', 'status')).toPass({ timeout: patience });
  const alwaysMatch = { 'webkitgtk:browserOptions': { args: ['--automation', '--full-screen'] } };
  const { sessionId } = await call('POST', 'session', { capabilities: { alwaysMatch } });
  const session = `session/${sessionId}`;

  const open = (path: string) => call('POST', `${session}/url`, { url: town.url + path });
  /** Runs a function in the page, with one value as its argument. */
  const run = <Value, Result>(work: (value: Value) => Result, value?: Value): Promise<Awaited<Result>> =>
    call('POST', `${session}/execute/sync`, { script: `return (${work})(arguments[0])`, args: [value] });
  /** Does something with an element as soon as it is on the page and can be used. */
  const use = (thing: Parameters<typeof named>[0], ...acts: [act: string, values?: object][]) =>
    expect(async () => {
      const element = await run(named, thing);
      expect(element, `${thing.option ?? thing.name} on the page`).toBeTruthy();
      for (const [act, values = {}] of acts)
        await call('POST', `${session}/element/${Object.values(element ?? {})[0]}/${act}`, values);
    }).toPass({ timeout: patience });

  return {
    open,
    run,
    async enter(username: string, hash = '#/shows') {
      await open('/preview/mail');
      await run((form) => fetch('/preview/sign-in', { method: 'POST', body: new URLSearchParams(form) }), { username });
      await open(`/community/${hash}`);
    },
    press: (name: string) => use({ name }, ['click']),
    write: (name: string, text: string) => use({ name }, ['clear'], ['value', { text }]),
    choose: (name: string, option: string) => use({ name, option }, ['click']),
    sees: (words: string) => expect.poll(() => run(wordsInSight), { timeout: patience }).toContain(words),
    picture: async () => Buffer.from(await call('GET', `${session}/screenshot`), 'base64'),
    async close() {
      await call('DELETE', session).catch(() => {});
      process.off('exit', end);
      end();
    },
  };
};

export type WebKit = Awaited<ReturnType<typeof openWebKit>>;

export const test = base.extend<{ webkit: WebKit }>({
  pageScript: [`(${noteErrors})()`, { scope: 'worker' }],
  webkit: async ({ town, viewport }, use, info) => {
    const webkit = await openWebKit(town, viewport ?? { width: 1280, height: 1000 });
    await use(webkit);
    if (info.status !== info.expectedStatus) writeFileSync(info.outputPath('page.png'), await webkit.picture());
    await webkit.close();
  },
  uncaught: async ({ webkit }, use) => {
    await use([]);
    expect(await webkit.run(() => sessionStorage.getItem('uncaught')), 'uncaught errors').toBeNull();
  },
});

export { expect };
