/** The heading of the scene search, which is the same for all kinds of search. */
import './scene-search.css';
import { html, type Markup, nothing } from '../../kit/markup.ts';
import { pathOf, queryOf, withQuery } from '../../kit/return-links.ts';

/** The kind of search in an address: `directory` (people and places), `photo`, `post` and so on. */
export const sceneSearchMode = (hash: string): string => {
  const kind = queryOf(hash).get('kind');
  if (kind === 'all' || (!kind && pathOf(hash) === '#/search/content')) return 'photo';
  return kind || 'directory';
};

const scopes = { directory: 'People & places', photo: 'Photos', post: 'Posts' };

/** Links to the same search text in each kind of search. */
const searchScopes = (hash: string) => {
  const mode = sceneSearchMode(hash);
  const query = queryOf(hash);
  const words = query.get('q');
  // Keep the filters of the directory, so that they are still set when the reader returns to it.
  const directory = mode === 'directory' ? query : new URLSearchParams(query.get('sceneReturn') ?? '');
  if (words) directory.set('q', words);
  else if (mode !== 'directory') directory.delete('q');

  const searchFor = (kind: string): URLSearchParams => {
    if (kind === 'directory') return directory;
    const carried = { q: words, sceneReturn: directory.toString(), scope: query.get('scope') };
    return new URLSearchParams([
      ['kind', kind],
      ...Object.entries(carried).flatMap(([name, value]) => (value ? [[name, value]] : [])),
    ]);
  };
  return Object.entries(scopes).map(([kind, label]) => {
    return { href: withQuery('#/search', searchFor(kind)), label, current: kind === mode };
  });
};

export const sceneSearchHeader = (hash: string): Markup =>
  html`<header class="kx-scene-search-head"><h1 class="page-heading">Scene</h1><nav aria-label="Search scope">${searchScopes(
    hash,
  ).map(
    ({ href, label, current }) => html`<a href="${href}"${current ? html` aria-current="page"` : nothing}>${label}</a>`,
  )}</nav></header>`;
