/**
 * Adds the head start to the member page: a small script that requests the data and files of the first page early. Here
 * it gets the file names of this build.
 */
import { basename } from 'node:path';
import { minifySync, type Plugin, type Rolldown } from 'vite';
import { type EarlyPage, headStart } from '../../site/community/head-start.ts';
import { type FirstPage, memberPages, visitorPages } from './first-pages.ts';

const marker = '<!-- head start -->';

/** The file of a chunk, and all files that must load before it. */
const filesOf = (name: string, bundle: Rolldown.OutputBundle, found = new Set<string>()): Set<string> => {
  const chunk = bundle[name];
  if (found.has(name) || chunk?.type !== 'chunk') return found;
  found.add(name);
  for (const sheet of chunk.viteMetadata?.importedCss ?? []) found.add(sheet);
  for (const imported of chunk.imports) filesOf(imported, bundle, found);
  return found;
};

const chunkOf = (module: string, bundle: Rolldown.OutputBundle): string => {
  const chunks = Object.values(bundle).filter((file) => file.type === 'chunk');
  const isIt = (id: string | null) => id?.endsWith(`/site/${module}`);
  const chunk =
    chunks.find(({ facadeModuleId }) => isIt(facadeModuleId)) ?? chunks.find(({ moduleIds }) => moduleIds.some(isIt));
  if (!chunk) throw new Error(`A first page names site/${module}, which is not part of the site.`);
  return chunk.fileName;
};

/** The file of a style sheet that a room loads by its address. */
const sheetOf = (module: string, bundle: Rolldown.OutputBundle): string => {
  const sheet = Object.values(bundle).find((file) => file.type === 'asset' && file.names.includes(basename(module)));
  if (!sheet) throw new Error(`A first page names site/${module}, which is no sheet of its own.`);
  return sheet.fileName;
};

const settings = (bundle: Rolldown.OutputBundle, own: Set<string>): Parameters<typeof headStart> => {
  const files: string[] = [];
  const placeOf = (file: string) => (files.includes(file) ? files.indexOf(file) : files.push(file) - 1);
  const early = ({ address, reads, modules }: FirstPage): EarlyPage => {
    const needed = new Set<string>();
    for (const module of modules)
      if (module.endsWith('.css')) needed.add(sheetOf(module, bundle));
      else filesOf(chunkOf(module, bundle), bundle, needed);
    return [address, reads, [...needed].filter((file) => !own.has(file)).map(placeOf)];
  };
  const pages = [memberPages.map(early), visitorPages.map(early)] as const;
  // The two typefaces that first pages use.
  const faces = Object.keys(bundle).filter((file) => /grotes[^/]*-latin-w/.test(file));
  return [...pages, files.map((file) => basename(file)), faces.map((file) => file.slice(-14, -6)).join('')];
};

export const writeHeadStart = (): Plugin => ({
  name: 'head-start',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(page, { bundle, chunk }) {
      if (!page.includes(marker) || !bundle || !chunk) return page;
      const given = JSON.stringify(settings(bundle, filesOf(chunk.fileName, bundle)));
      const { code } = minifySync('head-start.js', `(${headStart})(...${given})`);
      return page.replace(marker, () => `<script>${code}</script>`);
    },
  },
});
