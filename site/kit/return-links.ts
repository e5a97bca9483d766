/** Links back: a page that should lead back to where it was opened carries that address in its `return` parameter. */
import { html, type Markup, nothing } from './markup.ts';

/** The part of a page address before its query. */
export const pathOf = (hash: string): string => hash.split('?', 1)[0] as string;

export const queryOf = (hash: string): URLSearchParams => new URLSearchParams(hash.slice(pathOf(hash).length));

/** `path` with the query after a "?", if there is any. (Older browsers do not have `URLSearchParams.size`.) */
export const withQuery = (path: string, query: URLSearchParams): string => (`${query}` ? `${path}?${query}` : path);

export const returnFrom = (hash: string): string => queryOf(hash).get('return') ?? '';

export const withReturn = (href: string, from: string): string => {
  if (!from) return href;
  const query = queryOf(href);
  query.set('return', from);
  return withQuery(pathOf(href), query);
};

/** Accepts a return address only when it leads to one of the pages a screen expects. */
export const scopedReturn = (value: unknown, ...paths: string[]): string =>
  typeof value === 'string' && paths.includes(pathOf(value)) ? value : '';

/** The calendar that a page was opened from, which is the production calendar or the one on the shows page. */
export const calendarReturn = (hash: string): string => {
  const back = returnFrom(hash);
  const isCalendar = back === '#/work' || (scopedReturn(back, '#/shows') && queryOf(back).get('view') === 'calendar');
  return isCalendar ? back : '';
};

export interface WayBack {
  href: string;
  label: string;
}

/** Where the pages of a show's workspace lead back to. */
export const showWorkspaceReturn = (hash: string): WayBack | undefined => {
  const calendar = calendarReturn(hash);
  if (calendar) return { href: calendar, label: 'Back to Calendar' };
  const href = returnFrom(hash);
  if (/^#\/admin\/content\/shows\/[^/?#]+$/.test(href)) return { href, label: 'Back to Content draft' };
  if (scopedReturn(href, '#/work/roles') && queryOf(href).get('review') === '1')
    return { href, label: 'Back to assigned reviews' };
  return undefined;
};

/**
 * A link back. `label` names the place; a leading "Back to" is removed, as the style sheet draws an arrow.
 */
export const pageBackLink = (href: string, label: string, { contextual = false } = {}): Markup =>
  html`<a class="kx-back" href="${href}"${contextual ? html` data-community-back` : nothing}><span>${label.replace(/^back to /i, '')}</span></a>`;

/* ---- Addresses that moved ---- */

/** The address of a show's old calendar sheet becomes that of its sheet in the workspace. */
export const calendarShowRoute = (hash: string): string => {
  const show = /^#\/work\/calendar-sheet\/([^/?]+)$/.exec(pathOf(hash))?.[1];
  return show ? withReturn(`#/work/show/${show}/sheet`, '#/work') : hash;
};

const showFilters = ['q', 'scene', 'when', 'from', 'to', 'age', 'venue', 'genre'];

/** Shows are searched on the shows page, not in the scene search. Any other search gives the empty text. */
export const sceneShowSearchRedirect = (hash: string): string => {
  const query = queryOf(hash);
  if (!scopedReturn(hash, '#/search', '#/search/content') || query.get('kind') !== 'event') return '';
  const filters = showFilters.flatMap((name) => query.getAll(name).map((value) => [name, value]));
  return withQuery('#/shows', new URLSearchParams(filters));
};

/* ---- Section tabs ---- */

const figures = {
  me: html`<circle cx="12" cy="8" r="4"/><path d="M4 21c1-5 4-7 8-7s7 2 8 7"/>`,
  feed: html`<path d="M6 3h8l4 4v14H6zM14 3v4h4M9 12h6M9 16h6"/>`,
  shows: html`<path d="M4 6h16v14H4zM4 10h16M8 3v4M16 3v4M8 14h2M14 14h2M8 17h2"/>`,
  search: html`<circle cx="11" cy="11" r="6"/><path d="m16 16 4 4"/>`,
  book: html`<path d="M5 4h13v17H7a2 2 0 0 1-2-2zM8 4v17M11 9h4M11 13h4"/>`,
};

export const tabIcon = (key: keyof typeof figures): Markup =>
  html`<svg viewBox="0 0 24 24" width="21" height="21" fill="none" stroke="currentColor" stroke-width="1.65" stroke-linecap="round" stroke-linejoin="round" aria-hidden="true">${figures[key]}</svg>`;
