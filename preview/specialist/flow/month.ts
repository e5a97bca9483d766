/** The booking planner's month: the shows that somebody runs, their holds, and what collides. */
import { monthDays } from '../../../site/crew/shared/workspace-calendar.ts';
import { path } from '../../../site/kit/answers.ts';
import type { BookingMonth, MonthEntry, MonthSignal } from '../../../site/records/flow-records.ts';
import type { Account } from '../../account/people.ts';
import { type Hold, holdState } from '../../booking/holds.ts';
import { campaignStatus, promoItemsOn } from '../../booking/promo-items.ts';
import { personName } from '../../crew/crew-members.ts';
import { isCompleted } from '../../money/completion.ts';
import { deskHref } from '../../operations/desk-news.ts';
import { priorityOf } from '../../production/production-view.ts';
import { productionOf, showsWith } from '../../production/productions.ts';
import { rowsOn } from '../../server/desk-records.ts';
import { grouped } from '../../server/grouped.ts';
import { refuse } from '../../server/http.ts';
import { holds } from '../../server/rights.ts';
import type { Town } from '../../server/town.ts';
import { isListed, publicFacts } from '../../shows/listings.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import { isLive, isOff, shiftsOn } from '../../staffing/shifts/shifts.ts';

/**
 * Builds one calendar month for an account: entries for the shows it manages, other people's
 * public listings for content editors, and warnings about collisions. bookingMonth settles the
 * month and the shows, entriesOf turns each show into dated entries, and signalsOf compares the
 * entries that fall in the month with holds, shifts and promo items. The status worked out here
 * steers the rest, because 'Tentative' alone spreads a show over several days. Its tests run in
 * order, so a completed show that was called off still reads 'Cancelled'.
 */
export const listingStatus = (town: Town, show: ShowRecord): string => {
  if (isOff(town, show.id)) return 'Cancelled';
  if (isCompleted(show)) return 'Completed';
  if (show.occurrence?.state === 'postponed') return 'Postponed';
  return productionOf(town, show.id).dateRequest.status === 'approved' ? 'Confirmed' : 'Tentative';
};

/**
 * A show that is off has no open holds, whatever its rows say. The filter asks holdState for the
 * state as of now instead of reading the row's own status.
 */
const openHolds = (town: Town, show: string): Hold[] =>
  isOff(town, show)
    ? []
    : rowsOn(town.holds, show).filter((hold) => !['released', 'expired'].includes(holdState(town, hold)));

/**
 * An unknown venue gives a blank name, and a blank name keeps an entry out of the venue overlaps.
 */
const venueOf = (town: Town, { venueId }: Hold): string => town.venues.get(venueId)?.name ?? '';

/** A show without an approved date is listed on every day that it asked for or has a hold on. */
const entriesOf = (town: Town, show: ShowRecord): MonthEntry[] => {
  const production = productionOf(town, show.id);
  const status = listingStatus(town, show);
  // A tentative show dated the 9th that asked for the 9th and 10th and holds a room on the 12th
  // gets entries for the 9th, 10th and 12th. With another status both lists are empty, which
  // leaves the show's own date.
  const [holds, asked] = status === 'Tentative' ? [openHolds(town, show.id), production.dateRequest.dates] : [[], []];
  const priority = priorityOf(town, show);
  return [...new Set([show.date, ...asked, ...holds.map(({ date }) => date)])].map((day) => {
    // If two open holds share a day, the first one found names the venue. A day without a hold
    // falls back to the show's own venue.
    const hold = holds.find(({ date }) => date === day);
    return {
      day,
      status,
      eventId: show.id,
      href: path`#/work/show/${show.id}`,
      title: show.title,
      venue: hold ? venueOf(town, hold) : (show.venue ?? ''),
      priority: priority === 'done' || status === 'Cancelled' ? '' : priority,
      flyer: show.flyer?.src,
      approvedFlyer: production.artwork,
    };
  });
};

/** The public listings of other people's shows, for content editors only. */
const listedEntries = (town: Town, account: Account, own: ShowRecord[]): MonthEntry[] =>
  holds(account, 'content')
    ? [...town.shows.values()]
        .filter((show) => isListed(show) && !own.includes(show))
        .map((show) => ({
          day: show.date,
          status: listingStatus(town, show),
          eventId: show.id,
          href: path`#/event/${show.id}`,
          title: show.title,
          venue: publicFacts(show).venue ?? '',
          priority: '',
          flyer: publicFacts(show).flyer?.src,
        }))
    : [];

/**
 * Gives each unordered pair once: [a, b, c] becomes ab, ac and bc. Fewer than two things give no
 * pairs.
 */
const pairsOf = <Thing>(things: Thing[]): [Thing, Thing][] =>
  things.flatMap((one, at) => things.slice(at + 1).map((other): [Thing, Thing] => [one, other]));

const signalsOf = (town: Town, shows: ShowRecord[], entries: MonthEntry[]): MonthSignal[] => {
  // Filtering the shows, instead of looking up each id, names a show once even if its id comes
  // twice, and drops ids that are not among these shows.
  const linked = (ids: string[], tab: string) =>
    shows.filter(({ id }) => ids.includes(id)).map(({ id, title }) => ({ title, href: deskHref(id, tab) }));
  const holds = shows.flatMap(({ id, title }) =>
    openHolds(town, id)
      .filter(({ status, expires }) => expires && status !== 'confirmed')
      .map((hold) => ({
        day: hold.expires,
        kind: 'Hold expiry',
        label: `${title} at ${venueOf(town, hold)}`,
        href: deskHref(id, 'booking'),
      })),
  );
  // The key is a ten-character day, a space and the venue, which is why it can be cut apart at 10
  // and 11 below. A show has one entry per day, so two entries in a group are two different shows.
  const rooms = grouped(
    entries.filter(({ venue, eventId }) => venue && shows.some(({ id }) => id === eventId)),
    ({ day, venue }) => `${day} ${venue}`,
  ).flatMap(([key, same]) =>
    same.length > 1
      ? {
          day: key.slice(0, 10),
          kind: 'Venue overlap',
          label: key.slice(11),
          shows: linked(
            same.map(({ eventId }) => eventId),
            'booking',
          ),
        }
      : [],
  );
  // Shifts still without a person count too. The strict comparisons let calls touch: one that ends
  // at 20:00 does not clash with one that starts at 20:00.
  const clashes = pairsOf(
    shows.flatMap(({ id }) => shiftsOn(town, id).filter((shift) => isLive(shift) || shift.status === 'needed')),
  ).filter(
    ([one, other]) =>
      one.show !== other.show && one.terms.startsAt < other.terms.endsAt && other.terms.startsAt < one.terms.endsAt,
  );
  // A pair is filed under the date of its second shift, which matters when the two calls start on
  // different dates.
  const crew = grouped(clashes, ([, { terms }]) => terms.date).map(([day, pairs]) => {
    // Two unfilled shifts have equal blank accounts, so the account must be present before it
    // counts as the same person.
    const twice = new Set(
      pairs.flatMap(([{ account }, other]) => (account && account === other.account ? personName(town, account) : [])),
    );
    return {
      day,
      kind: 'Crew overlap',
      shows: linked(
        pairs.flat().map(({ show }) => show),
        'crew',
      ),
      label: twice.size ? `Called to both: ${[...twice].join(', ')}` : 'Crew calls at the same time',
    };
  });
  // Counts posts but asks for two shows: three posts of one show on a day give no signal, while
  // three posts across two shows give "3 posts due".
  const posts = grouped(
    shows
      .flatMap(({ id }) => promoItemsOn(town, id))
      .filter((item) => ['draft', 'needs_review', 'approved'].includes(campaignStatus(item))),
    ({ due }) => due,
  ).flatMap(([day, items]) => {
    const due = linked(
      items.map(({ show }) => show),
      'promotion',
    );
    return due.length > 1 ? { day, kind: 'Promo deadlines', label: `${items.length} posts due`, shows: due } : [];
  });
  return [...holds, ...rooms, ...crew, ...posts].sort((one, other) => one.day.localeCompare(other.day));
};

export const bookingMonth = (town: Town, account: Account, wanted = ''): BookingMonth => {
  const today = town.clock.day();
  const month = wanted || today.slice(0, 7);
  // Accepts years 1900 to 2999 and months 01 to 12. It runs before monthDays, which therefore gets
  // a well-formed month.
  if (!/^(?:19|2\d)\d\d-(?:0[1-9]|1[0-2])$/.test(month)) refuse(400, 'Choose a real month.');
  const days = monthDays(month);
  const isShown = ({ day }: { day: string }) => days.includes(day);
  const shows = showsWith(town, account, 'manage');
  const entries = shows.flatMap((show) => entriesOf(town, show)).filter(isShown);
  const listed = listedEntries(town, account, shows).filter(isShown);
  // Shows that are off are left out here, which also takes their entries out of the venue
  // overlaps. The listings of other people's shows are not compared.
  const signals = signalsOf(
    town,
    shows.filter(({ id }) => !isOff(town, id)),
    entries,
  ).filter(isShown);
  return { month, today, entries: [...entries, ...listed], signals };
};
