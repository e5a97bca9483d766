/** The two pages that lead to bookings: a booker's shows, and an artist's offers and confirmed shows. */
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { datedShows } from '../../kit/parts/dated-shows.ts';
import { badge, dotted, hint, recordList, recordRow, section, toned } from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import { smallLink } from '../../operations/shared/desk-words.ts';
import type { ArtistBookings, BookingIndex, ListedShow, OpenBooking } from '../../records/booking-records.ts';
import { slashed } from '../shared/offer-terms.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { bookingHead, home, morePages, searchForm, venueOf, when } from './booking-markup.ts';

const showRow = (show: ListedShow, href: string, label: string) =>
  recordRow({ title: show.title, line: slashed(when(show.date), venueOf(show)), actions: smallLink(href, label) });

/** Who plays, and what waits for somebody's answer. */
const openWords = ({ acts, holds, offers }: OpenBooking): Markup =>
  dotted(
    acts ? counted(acts, 'confirmed act') : toned('attention', 'No act confirmed'),
    offers > 0 && toned('waiting', counted(offers, 'unanswered offer')),
    holds > 0 && toned('waiting', counted(holds, 'open venue request')),
  );

export const indexPage =
  (hash: string) =>
  ({ q, shows }: BookingIndex): Value => [
    bookingHead('Booking', undefined, null),
    (q || shows.items.length > 0) && searchForm('Find an authorized show', q, 'Search shows'),
    datedShows(
      shows.items.map((show) => ({
        title: show.title,
        date: show.date,
        line: venueOf(show),
        open: show.open && openWords(show.open),
        stamp:
          show.open && show.open.counters > 0 && badge('needs_review', counted(show.open.counters, 'counteroffer')),
        way: [home + path`/${show.id}`, 'Open booking board'],
      })),
      { unfolded: Boolean(q), empty: q ? 'No authorized shows match.' : 'No show booking access is assigned.' },
    ),
    morePages(hash, shows),
  ];

export const artistPage =
  (hash: string) =>
  ({ artist, q, offers, offerPaging, shows, showPaging }: ArtistBookings): Value => [
    bookingHead(`${artist.name} / bookings`, undefined, backToArtists),
    (q || offers.length + shows.length > 0) &&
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
