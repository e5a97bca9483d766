/*
 * Sums up a show's date, venue and start as three facts. Each has a wording for a value that is
 * still open, so a requested venue or date does not read as a decided one.
 */
import type { Markup } from '../../kit/markup.ts';
import { facts } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import type { ProductionView } from '../../records/production-records.ts';

const dateCaptions: Record<string, string> = { approved: 'Approved date', draft: 'Preferred date' };

/**
 * The decided venue wins, then the venues picked in the request, then the requested name: two
 * picks read "Kiln · Annex (requested)".
 */
const venueOf = ({ event, record, guide }: ProductionView): string => {
  const chosen = guide?.venues.filter(({ id }) => guide.request.venueIds.includes(id)) ?? [];
  const requested = chosen.map(({ name }) => name).join(' · ') || record.requestedVenue;
  return event.venue || (requested ? `${requested} (requested)` : 'Awaiting decision');
};

/**
 * Publication outranks the date's own status in the caption.
 */
export const whenAndWhere = (view: ProductionView): Markup => {
  const { event, record } = view;
  const caption = event.published ? 'Published date' : (dateCaptions[record.dateStatus] ?? 'Requested date');
  return facts([
    [caption, dayLabel(event.date, { empty: 'Not set' })],
    ['Venue', venueOf(view)],
    ['Show start', clockText(event.time) || 'Awaiting confirmation'],
  ]);
};
