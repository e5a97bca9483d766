import { defineConfig } from 'vite';

/** The preview server as one program for Node, beside the built site. */
export default defineConfig({
  build: {
    ssr: 'preview/main.ts',
    outDir: 'dist/preview',
    emptyOutDir: true,
    target: 'node20',
    copyPublicDir: false,
    rolldownOptions: { output: { codeSplitting: false } },
  },
});
