import { defineConfig } from 'vite';

/** The preview server as one program for Node, beside the built site. */
export default defineConfig({
  build: {
    ssr: 'preview/main.ts',
    outDir: 'dist/preview',
    emptyOutDir: true,
    target: 'node20',
    copyPublicDir: false,
    // Its own pages wear the site's fonts, whose names are hashed alike.
    rolldownOptions: { output: { codeSplitting: false, hashCharacters: 'hex' } },
  },
});
