import { defineConfig } from 'vite';
import { previewServer } from './preview/vite-plugin.ts';

export default defineConfig({
  root: 'site',
  publicDir: 'public',
  plugins: [previewServer()],
  server: { host: '127.0.0.1' },
  build: {
    outDir: '../dist/site',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    rolldownOptions: { input: { home: 'site/index.html', community: 'site/community/index.html' } },
  },
});
