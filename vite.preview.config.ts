import { defineConfig } from 'vite';

/** The preview server as one program for Node, beside the built site. */
export default defineConfig({
  build: {
    ssr: 'preview/main.ts',
    outDir: 'dist/preview',
    emptyOutDir: true,
    target: 'node20',
    copyPublicDir: false,
    // The server's own pages use the fonts of the built site, so both builds must hash file names alike.
    rolldownOptions: { output: { codeSplitting: false, hashCharacters: 'hex' } },
  },
});
