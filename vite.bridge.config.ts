import { defineConfig } from 'vite';

/** The desktop wrapper's script as one file without imports, beside the built site. */
export default defineConfig({
  build: {
    lib: {
      entry: 'offline-bridge/main.ts',
      formats: ['iife'],
      name: 'kxOfflineBridge',
      fileName: () => 'offline-bridge.js',
    },
    outDir: 'dist',
    emptyOutDir: false,
    copyPublicDir: false,
  },
});
