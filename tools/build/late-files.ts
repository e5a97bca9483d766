/*
 * Swaps the bundler's preload helper for a small module that hands late imports to `loadLate`, and
 * fails the build if that helper was never transformed.
 */
import { resolve } from 'node:path';
import type { Plugin } from 'vite';

const helper = /^\0vite\/preload-helper/;

/** Replaces the bundler's function for loading code later with the site's own. */
export const fetchLateFiles = (): Plugin => {
  let isThere = false;
  return {
    name: 'late-files',
    apply: 'build',
    enforce: 'pre',
    transform: {
      filter: { id: helper },
      handler() {
        isThere = true;
        return `
          import { loadLate } from ${JSON.stringify(resolve('site/kit/late-files.ts'))};
          export const __vitePreload = loadLate;
          export const __vitePreloadThunk = (load, files) => loadLate(load, files).then((use) => use?.());
        `;
      },
    },
    // Without this check, a renamed helper would quietly keep the bundler's own loader. An earlier
    // failure is left to speak for itself.
    buildEnd(failure) {
      if (!failure && !isThere) this.error('The bundler no longer asks for late code by its old name.');
    },
  };
};
