/** The list of shows opens on today and what comes next; the past and the drafts are a press away. */
import { html, type Markup } from '../../kit/markup.ts';
import { linkButton, segmented } from '../../kit/parts.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import { listHref, type Section } from './content-sections.ts';

const coming = () => ({ from: localToday(), order: 'oldest' });

const spans = (): [label: string, filters: Record<string, string>][] => [
  ['Today & next', coming()],
  ['Past', { until: dayAfter(localToday(), -1), order: 'newest' }],
  ['Drafts', { status: 'draft', order: 'newest' }],
  ['All', { order: 'newest' }],
];

const without = (query: URLSearchParams, ...names: string[]): string => {
  const filters = new URLSearchParams(query);
  for (const name of names) filters.delete(name);
  filters.sort();
  return String(filters);
};

export const opensOnToday = (section: Section, query: URLSearchParams): boolean =>
  section === 'shows' && !without(query, 'page');

/** What the list is asked for where its address names no filters. */
export const comingShows = (query: URLSearchParams): URLSearchParams => {
  const asked = new URLSearchParams(query);
  for (const [name, value] of Object.entries(coming())) asked.set(name, value);
  return asked;
};

/** The name of the span that the filters amount to, whatever is searched for in it. */
export const chosenSpan = (query: URLSearchParams): string | undefined => {
  const asked = without(opensOnToday('shows', query) ? comingShows(query) : query, 'page', 'q');
  return spans().find(([, filters]) => without(new URLSearchParams(filters)) === asked)?.[0];
};

/** What is searched for may lie in any of them, so the search goes along. */
export const showSpans = (query: URLSearchParams): Markup => {
  const chosen = chosenSpan(query);
  const q = query.get('q');
  return segmented(
    'Which shows',
    spans().map(([label, filters], index) => {
      const own = new URLSearchParams(q ? { ...filters, q } : filters);
      const isPlain = index === 0 && !q;
      return linkButton(isPlain ? listHref('shows') : `${listHref('shows')}?${own}`, label, {
        small: true,
        attributes: html`${label === chosen && html`aria-current="true"`}`,
      });
    }),
  );
};
