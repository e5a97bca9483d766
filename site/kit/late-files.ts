/**
 * Loads the files for late code before the code itself is imported. Safari and Firefox remember a module that once
 * failed to load until the page is reloaded, but a file that fails here can be tried again.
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
  // While a sheet in the head is loading, Safari does not lay out new elements, so presses miss what is below them.
  document.body.append(link);
  return coming;
};

const preload = (href: string): Promise<unknown> =>
  linkTo(href, 'preload').catch(async () => {
    // Browsers repeat the old failure for another preload of the same file, so use a normal request.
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

/** The build routes every `import()` through this function, with all files that the code needs. */
export const loadLate = async <Code>(load: () => Promise<Code>, needed: readonly string[] = []): Promise<Code> => {
  const hrefs = needed.map((file) => `/${file}`);
  try {
    await Promise.all(hrefs.map(fetched));
    // Chromium repeats the old failure for an import too, once for each file.
    for (const href of hrefs) if (failedPreloads.has(href)) await load().catch(() => {});
    const code = await load();
    for (const href of hrefs) failedPreloads.delete(href);
    return code;
  } catch (cause) {
    const message = navigator.onLine ? 'This could not be loaded. Try again, or reload the page.' : unreachable;
    throw new Error(message, { cause });
  }
};
