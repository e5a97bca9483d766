import { resolve } from 'node:path';
import { minifySync, type Plugin } from 'vite';
import { sayWhyNothingOpens } from '../../site/kit/opening-words.ts';

const lent = 'kit/older-browsers.ts';

/**
 * Makes older browsers load what they lack before the page's own script. The test for an old browser is `URL.parse`, as
 * browsers got it after everything else in that file. Browsers that are even older show a sentence that says why
 * nothing opens.
 */
export const serveOlderBrowsers = (): Plugin => ({
  name: 'older-browsers',
  config: () => ({ build: { rolldownOptions: { input: { 'older-browsers': resolve('site', lent) } } } }),
  transformIndexHtml: {
    order: 'post',
    handler(_, { bundle }) {
      const built = Object.values(bundle ?? {}).find(({ name }) => name === 'older-browsers');
      const address = built ? built.fileName : lent;
      // Written in this way, the module runs before the ones after it.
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
