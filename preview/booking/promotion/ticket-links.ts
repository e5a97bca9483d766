import type { Town } from '../../server/town.ts';
import type { ShowRecord } from '../../shows/shows.ts';

/** The ticket links of a show whose use is counted, for the referral report and the measurements. */
export const trackedLinks = (town: Town, show: ShowRecord) => {
  const clicks = [...town.measured.values()].filter(
    ({ type, eventId }) => type === 'ticket_out' && eventId === show.id,
  );
  return show.url ? [{ label: 'Ticket link', channel: 'Show page', clicks: clicks.length }] : [];
};
