import { resolve } from 'node:path';
import type { Plugin } from 'vite';

const helper = /^\0vite\/preload-helper/;

/** Has the site's own way of fetching code that loads late stand in for the bundler's. */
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
        return `export { loadLate as __vitePreload } from ${JSON.stringify(resolve('site/kit/late-files.ts'))};`;
      },
    },
    buildEnd(failure) {
      if (!failure && !isThere) this.error('The bundler no longer asks for late code by its old name.');
    },
  };
};
