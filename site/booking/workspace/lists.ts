/** The two pages that lead to bookings: a booker's shows, and an artist's offers and confirmed shows. */
import { path } from '../../kit/answers.ts';
import type { Markup, Value } from '../../kit/markup.ts';
import { datedShows, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { badge, dotted, emptyLine, section, toned } from '../../kit/parts.ts';
import { capitalised, counted } from '../../kit/words.ts';
import type { ArtistBookings, BookingIndex, OpenBooking } from '../../records/booking-records.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { bookingHead, home, morePages, searchForm, venueOf } from './booking-markup.ts';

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
    section(
      'Sent offers',
      [
        offers.length > 0
          ? showsByMonth(
              offers.map(({ id, status, slot, event }) => ({
                title: event.title,
                date: event.date,
                line: capitalised(slot),
                stamp: badge(status),
                way: [home + path`/${event.id}/offer/${id}`, 'Read exact offer'],
              })),
              3,
            )
          : emptyLine('No sent offers within this filter and your current booking-read delegation.'),
        morePages(hash, offerPaging, 'offerPage', 'Pages of offers'),
      ],
      { line: `What promoters offered ${artist.name}.` },
    ),
    section('Confirmed itinerary & advance', [
      datedShows(
        shows.map((show) => ({
          title: show.title,
          date: show.date,
          line: venueOf(show),
          way: [home + path`/artist/${artist.id}/show/${show.id}`, 'Read approved advance'],
        })),
        { level: 3, unfolded: Boolean(q), empty: 'No confirmed shows for this artist.' },
      ),
      morePages(hash, showPaging, 'showPage', 'Pages of shows'),
    ]),
  ];
