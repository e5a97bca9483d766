import { resolve } from 'node:path';
import { defineConfig, type Plugin } from 'vite';
import { previewServer } from './preview/vite-plugin.ts';
import { ticketShop } from './site/kit/deployment.ts';
import { fileGroup } from './tools/build/file-groups.ts';
import { writeHeadStart } from './tools/build/head-start.ts';
import { fetchLateFiles } from './tools/build/late-files.ts';
import { serveOlderBrowsers } from './tools/build/older-browsers.ts';
import { olderStyles } from './tools/build/older-styles.ts';

const shellFile = /\/(?:ground|community(?:-kit)?)-[\da-f]{8}\.js$/;

const nameTicketShop: Plugin = {
  name: 'ticket-shop',
  transformIndexHtml: { order: 'pre', handler: (page) => page.replace('{ticket shop}', ticketShop) },
};

export default defineConfig({
  root: 'site',
  publicDir: 'public',
  plugins: [serveOlderBrowsers(), fetchLateFiles(), previewServer(), writeHeadStart(), nameTicketShop],
  css: { postcss: { plugins: [olderStyles] } },
  server: { host: '127.0.0.1', port: Number(process.env.PORT || 5173) },
  build: {
    outDir: '../dist/site',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    modulePreload: {
      polyfill: false,
      // Every script contains a list of the files that it loads later. The files that every page has anyway are left
      // out.
      resolveDependencies: (file, files, { hostType }) =>
        hostType === 'js' ? [...new Set([file, ...files])].filter((one) => !shellFile.test(one)) : files,
    },
    rolldownOptions: {
      input: { home: resolve('site/index.html'), community: resolve('site/community/index.html') },
      output: {
        // The tables of rooms contain hundreds of hashes, and hexadecimal ones compress best.
        hashCharacters: 'hex',
        codeSplitting: {
          groups: [{ debugName: 'first files', name: fileGroup, includeDependenciesRecursively: false }],
        },
      },
    },
  },
});
