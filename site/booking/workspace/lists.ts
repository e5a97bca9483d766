/** The two pages that lead to bookings: a booker's shows, and an artist's offers and confirmed shows. */
import { path } from '../../kit/answers.ts';
import type { Value } from '../../kit/markup.ts';
import { badge, emptyLine, hint, recordList, recordRow, section, stack } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday, now } from '../../kit/time/scene-clock.ts';
import { capitalised } from '../../kit/words.ts';
import { smallLink } from '../../operations/shared/desk-words.ts';
import type { ArtistBookings, BookingIndex, ListedShow } from '../../records/booking-records.ts';
import { slashed } from '../shared/offer-terms.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { bookingHead, home, morePages, searchForm, venueOf, when } from './booking-markup.ts';

const showRow = (show: ListedShow, href: string, label: string) =>
  recordRow({ title: show.title, line: slashed(when(show.date), venueOf(show)), actions: smallLink(href, label) });

/** Last night is not behind its crew until six in the morning; the server lists it among what is ahead until then. */
const night = (): string => localToday(now() - 6 * 3_600_000);

const headingOf = ({ date }: ListedShow): string => {
  if (!date) return 'Date not set';
  return date < night() ? 'Past shows' : dayLabel(date, { as: 'March 2027' });
};

/** One list, with a heading for each month that is ahead. */
const months = (shows: ListedShow[]) =>
  [...Map.groupBy(shows, headingOf)].map(([heading, list]) =>
    section(
      heading,
      recordList(
        list.map((show) => showRow(show, home + path`/${show.id}`, 'Open booking board')),
        { className: 'whole-rows in-columns' },
      ),
    ),
  );

export const indexPage =
  (hash: string) =>
  ({ q, shows }: BookingIndex): Value => [
    bookingHead('Booking', undefined, null),
    searchForm('Find an authorized show', q, 'Search shows'),
    shows.items.length
      ? stack(months(shows.items), { gap: 'loose' })
      : emptyLine(q ? 'No authorized shows match.' : 'No show booking access is assigned.'),
    morePages(hash, shows),
  ];

export const artistPage =
  (hash: string) =>
  ({ artist, q, offers, offerPaging, shows, showPaging }: ArtistBookings): Value => [
    bookingHead(`${artist.name} / bookings`, undefined, backToArtists),
    searchForm('Find this artist’s authorized show or offer', q, 'Search bookings'),
    section('Sent offers', [
      hint(`What promoters offered ${artist.name}.`),
      recordList(
        offers.map(({ id, status, slot, event }) =>
          recordRow({
            title: event.title,
            line: [when(event.date), capitalised(slot)],
            stamp: badge(status),
            actions: smallLink(home + path`/${event.id}/offer/${id}`, 'Read exact offer'),
          }),
        ),
        {
          empty: 'No sent offers within this filter and your current booking-read delegation.',
          className: 'whole-rows in-columns',
        },
      ),
      morePages(hash, offerPaging, 'offerPage', 'Pages of offers'),
    ]),
    section('Confirmed itinerary & advance', [
      recordList(
        shows.map((show) => showRow(show, home + path`/artist/${artist.id}/show/${show.id}`, 'Read approved advance')),
        { empty: 'No confirmed shows for this artist.', className: 'whole-rows in-columns' },
      ),
      morePages(hash, showPaging, 'showPage', 'Pages of shows'),
    ]),
  ];
