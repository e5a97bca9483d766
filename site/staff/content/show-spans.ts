/** The list of shows opens on today and what comes next; the past and the drafts are a press away. */
import { html, type Markup } from '../../kit/markup.ts';
import { linkButton, segmented } from '../../kit/parts.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { dayAfter } from '../../kit/time/show-days.ts';
import { listHref, type Section } from './content-sections.ts';

const coming = () => ({ from: localToday(), order: 'oldest' });

const withoutPage = (query: URLSearchParams): string => {
  const filters = new URLSearchParams(query);
  filters.delete('page');
  filters.sort();
  return String(filters);
};

export const opensOnToday = (section: Section, query: URLSearchParams): boolean =>
  section === 'shows' && !withoutPage(query);

/** What the list is asked for where its address names no filters. */
export const comingShows = (query: URLSearchParams): URLSearchParams => {
  const asked = new URLSearchParams(query);
  for (const [name, value] of Object.entries(coming())) asked.set(name, value);
  return asked;
};

export const showSpans = (query: URLSearchParams): Markup => {
  const spans: [label: string, filters: Record<string, string>][] = [
    ['Today & next', {}],
    ['Past', { until: dayAfter(localToday(), -1), order: 'newest' }],
    ['Drafts', { status: 'draft', order: 'newest' }],
    ['All', { order: 'newest' }],
  ];
  // What is searched for may lie in any of them.
  const chosen = new URLSearchParams(query);
  chosen.delete('q');
  const isChosen = (own: URLSearchParams): boolean =>
    own.size ? withoutPage(own) === withoutPage(chosen) : opensOnToday('shows', query);
  return segmented(
    'Which shows',
    spans.map(([label, filters]) => {
      const own = new URLSearchParams(filters);
      return linkButton(own.size ? `${listHref('shows')}?${own}` : listHref('shows'), label, {
        small: true,
        attributes: html`${isChosen(own) && html`aria-current="true"`}`,
      });
    }),
  );
};
