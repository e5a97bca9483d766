/**
 * Links to outside help pages. A `<meta name="kx-help-…">` in the page sets an address; without one, only the name is
 * shown.
 */
import type { Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';

const helpPages = {
  'check-ins': '',
  refunds: '',
  dimensions: 'https://developers.google.com/analytics/devguides/reporting/data/v1/api-schema',
};

export const helpLink = (page: keyof typeof helpPages, words: string): Markup =>
  outsideLink(
    document.querySelector<HTMLMetaElement>(`meta[name="kx-help-${page}"]`)?.content ?? helpPages[page],
    words,
  );
