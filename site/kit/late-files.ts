/**
 * Fetches the files of code that loads on first use, before that code is asked for. Safari and Firefox remember a
 * module that once failed to load until the page is reloaded; a file that fails here may be tried again.
 */

import { unreachable } from './answers.ts';

const files = new Map<string, Promise<unknown>>();
const failedPreloads = new Set<string>();

const linkTo = (href: string, rel: string): Promise<unknown> => {
  const link = Object.assign(document.createElement('link'), { rel, as: 'script', crossOrigin: '', href });
  const coming = new Promise((resolve, reject) => {
    link.onload = resolve;
    link.onerror = () => {
      link.remove();
      reject(new Error(href));
    };
  });
  document.head.append(link);
  return coming;
};

const preload = (href: string): Promise<unknown> =>
  linkTo(href, 'preload').catch(async () => {
    // Browsers give the next preload of the same file the old failure; a plain request goes out.
    failedPreloads.add(href);
    const { ok } = await fetch(href);
    if (!ok) throw new Error(href);
  });

const fetched = (href: string): Promise<unknown> => {
  const coming = files.get(href) ?? (href.endsWith('.css') ? linkTo(href, 'stylesheet') : preload(href));
  files.set(href, coming);
  coming.catch(() => files.delete(href));
  return coming;
};

/** The build has every `import()` go through here, with all files that must be there before the code runs. */
export const loadLate = async <Code>(load: () => Promise<Code>, needed: readonly string[] = []): Promise<Code> => {
  const hrefs = needed.map((file) => `/${file}`);
  try {
    await Promise.all(hrefs.map(fetched));
    // Chromium gives an import the old failure too, once for each file.
    for (const href of hrefs) if (failedPreloads.has(href)) await load().catch(() => {});
    const code = await load();
    for (const href of hrefs) failedPreloads.delete(href);
    return code;
  } catch (cause) {
    const message = navigator.onLine ? 'This could not be loaded. Try again, or reload the page.' : unreachable;
    throw new Error(message, { cause });
  }
};
