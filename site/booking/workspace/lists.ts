/** The two lists that lead to bookings: a booker's shows, and an artist's offers and confirmed shows. */
import { path } from '../../kit/answers.ts';
import type { Value } from '../../kit/markup.ts';
import { datedShows, showsByMonth } from '../../kit/parts/dated-shows.ts';
import { badge, emptyLine, linkButton, section } from '../../kit/parts.ts';
import type { ArtistBookings, BookingIndex } from '../../records/booking-records.ts';
import { backToArtists } from '../shared/ways-back.ts';
import { bookingHead, home, morePages, searchForm, venueOf } from './booking-markup.ts';

/**
 * Takes the address hash first and returns the function that draws the loaded index; the hash is
 * needed only for the paging links. A search changes two things: the shows are unfolded so that
 * matches are visible at once, and an empty result is reported as no match instead of as missing
 * access.
 */
export const indexPage =
  (hash: string) =>
  ({ q, shows }: BookingIndex): Value => [
    bookingHead('Booking', undefined, null),
    searchForm('Find an authorized show', q, 'Search shows'),
    datedShows(
      shows.items.map((show) => ({
        title: show.title,
        date: show.date,
        line: venueOf(show),
        onward: linkButton(home + path`/${show.id}`, 'Open booking board'),
      })),
      { unfolded: Boolean(q), empty: q ? 'No authorized shows match.' : 'No show booking access is assigned.' },
    ),
    morePages(hash, shows),
  ];

/**
 * The two lists are paged separately, so each passes `morePages` its own parameter name,
 * `offerPage` or `showPage`; sharing one would tie their pages together. An offer's link is built
 * from its event's id and its own id, while a confirmed show's link goes through the artist. The
 * offers' empty case is handled here, whereas `datedShows` is handed its text. The search text
 * unfolds the shows but isn't passed to the offers' list.
 */
export const artistPage =
  (hash: string) =>
  ({ artist, q, offers, offerPaging, shows, showPaging }: ArtistBookings): Value => [
    bookingHead(`${artist.name} / bookings`, undefined, backToArtists),
    searchForm('Find this artist’s authorized show or offer', q, 'Search bookings'),
    section('Sent offers', [
      offers.length > 0
        ? showsByMonth(
            offers.map(({ id, status, slot, event }) => ({
              title: event.title,
              date: event.date,
              stamp: [badge(status), badge(slot)],
              onward: linkButton(home + path`/${event.id}/offer/${id}`, 'Read exact offer'),
            })),
            3,
          )
        : emptyLine('No sent offers within this filter and your current booking-read delegation.'),
      morePages(hash, offerPaging, 'offerPage', 'Pages of offers'),
    ]),
    section('Confirmed itinerary & advance', [
      datedShows(
        shows.map((show) => ({
          title: show.title,
          date: show.date,
          line: venueOf(show),
          onward: linkButton(home + path`/artist/${artist.id}/show/${show.id}`, 'Read approved advance'),
        })),
        { level: 3, unfolded: Boolean(q), empty: 'No confirmed shows for this artist.' },
      ),
      morePages(hash, showPaging, 'showPage', 'Pages of shows'),
    ]),
  ];
