import { resolve } from 'node:path';
import { defineConfig } from 'vite';
import { previewServer } from './preview/vite-plugin.ts';
import { writeHeadStart } from './tools/build/head-start.ts';

const pages = { home: '/site/home/app.ts', community: '/site/community/main.ts' };

interface Modules {
  getModuleInfo(id: string): { importers: readonly string[]; dynamicImporters: readonly string[] } | null;
}

/** The pages from whose entry imports lead to a module: plain ones alone, or also those that wait until they are needed. */
const pagesOf = (id: string, modules: Modules, { waiting }: { waiting: boolean }): string[] => {
  const seen = new Set<string>();
  const visit = (at: string): void => {
    if (seen.has(at)) return;
    seen.add(at);
    const { importers = [], dynamicImporters = [] } = modules.getModuleInfo(at) ?? {};
    for (const importer of importers) visit(importer);
    if (waiting) for (const importer of dynamicImporters) visit(importer);
  };
  visit(id);
  return Object.entries(pages)
    .filter(([, entry]) => [...seen].some((at) => at.endsWith(entry)))
    .map(([name]) => name);
};

/**
 * What a page opens with comes in few files: its own, and one for what both pages open with. What another
 * page may need later stands apart, so that it never brings the first page's entry with it.
 */
const firstFile = (id: string, modules: Modules): string | null => {
  // The entry itself stays outside: it must run last, when the addresses of the style sheets are known.
  const isEntry = Object.values(pages).some((entry) => id.endsWith(entry));
  if (isEntry || !/\.ts$|\?url$/.test(id)) return null;
  const [page, other] = pagesOf(id, modules, { waiting: false });
  if (!page) return null;
  if (other) return 'ground';
  if (pagesOf(id, modules, { waiting: true }).length === 1) return page;
  // Member pages that want a link or a time of day from the kit need not load the front page's rules of shows.
  return page === 'home' && id.includes('/kit/') ? 'home-kit' : `${page}-shared`;
};

export default defineConfig({
  root: 'site',
  publicDir: 'public',
  plugins: [previewServer(), writeHeadStart()],
  server: { host: '127.0.0.1', port: Number(process.env.PORT || 5173) },
  build: {
    outDir: '../dist/site',
    emptyOutDir: true,
    assetsInlineLimit: 0,
    modulePreload: { polyfill: false },
    rolldownOptions: {
      input: { home: resolve('site/index.html'), community: resolve('site/community/index.html') },
      output: {
        codeSplitting: {
          groups: [{ debugName: 'first files', name: firstFile, includeDependenciesRecursively: false }],
        },
      },
    },
  },
});
