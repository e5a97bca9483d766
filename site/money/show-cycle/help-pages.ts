/** The outside help pages. A `<meta name="kx-help-…">` in the page sets another address. */
import type { Markup } from '../../kit/markup.ts';
import { outsideLink } from '../../kit/outside-link.ts';

const helpPages = {
  'check-ins': 'https://help.tickettailor.com/en/?q=check-in+report',
  refunds: 'https://help.tickettailor.com/en/?q=refund+report',
  dimensions: 'https://developers.google.com/analytics/devguides/reporting/data/v1/api-schema',
};

export const helpLink = (page: keyof typeof helpPages, words: string): Markup =>
  outsideLink(
    document.querySelector<HTMLMetaElement>(`meta[name="kx-help-${page}"]`)?.content ?? helpPages[page],
    words,
  );
