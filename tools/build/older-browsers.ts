import { resolve } from 'node:path';
import { minifySync, type Plugin } from 'vite';
import { sayWhyNothingOpens } from '../../site/kit/opening-words.ts';

const lent = 'kit/older-browsers.ts';

/**
 * Has each page load what older browsers lack before its own script, and only there: every browser got `URL.parse`
 * after all else that the file lends. Browsers that are too old for that get a plain sentence.
 */
export const serveOlderBrowsers = (): Plugin => ({
  name: 'older-browsers',
  config: () => ({ build: { rolldownOptions: { input: { 'older-browsers': resolve('site', lent) } } } }),
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle }) {
      const built = Object.values(bundle ?? {}).find(({ name }) => name === 'older-browsers');
      const address = built ? built.fileName : lent;
      // Written into the page, a module keeps its place before those that follow.
      const lend = `URL.parse||document.write('<script type="module" crossorigin src="/${address}"><\\/script>')`;
      const target = 'es2015';
      const words = minifySync('opening-words.js', `(${sayWhyNothingOpens})()`, { compress: { target } });
      return [
        { tag: 'script', children: lend, injectTo: 'head-prepend' },
        { tag: 'script', children: words.code, injectTo: 'body' },
      ];
    },
  },
});
