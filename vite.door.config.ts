import { createHash } from 'node:crypto';
import { defineConfig, type Plugin } from 'vite';
import { keepFiles } from './site/door-offline/keeper.ts';
import { olderStyles } from './tools/build/older-styles.ts';

const base = '/door-offline/';

const writeKeeper = (): Plugin => ({
  name: 'door-keeper',
  enforce: 'post',
  generateBundle(_, bundle) {
    const paths = Object.keys(bundle).map((file) => base + file.replace('index.html', ''));
    const page = bundle['index.html'];
    if (page?.type !== 'asset') throw new Error('The companion has no page.');
    const version = createHash('sha256').update(page.source).digest('hex').slice(0, 12);
    const source = `(${keepFiles})(self, ...${JSON.stringify([version, paths])});`;
    this.emitFile({ type: 'asset', fileName: 'keeper.js', source });
  },
});

/**
 * The companion page of the door shares no file with the site, as all of it is stored on the device and must still work
 * after a new release.
 */
export default defineConfig({
  root: 'site/door-offline',
  base,
  publicDir: false,
  plugins: [writeKeeper()],
  css: { postcss: { plugins: [olderStyles] } },
  build: { outDir: '../../dist/site/door-offline', emptyOutDir: true, modulePreload: false },
});
