/** The shows that somebody books, and the offers and confirmed shows of one artist. */
import { Hono } from 'hono';
import type { ArtistBookings, BookingIndex } from '../../../site/records/booking-records.ts';
import { workFor } from '../../operations/roles/artist-work.ts';
import { confirmedShows } from '../../pages/band-workspace.ts';
import { comingFirst, showsWith } from '../../production/productions.ts';
import { type Env, member, text } from '../../server/http.ts';
import { matches, pageAt, pageFrom } from '../../staff/paging.ts';
import { isOff } from '../../staffing/shifts/shifts.ts';
import { offeredShow, sentOffersTo } from '../offer-answers.ts';
import { isOpenOffer, openCounter } from '../offers.ts';
import { shownState } from './exact-offers.ts';
import { listed } from './show-facts.ts';

/**
 * Shared by three lists: the shows somebody books, an artist's offers and an artist's confirmed
 * shows.
 */
const pageLength = 20;

export const routes = new Hono<Env>()
  .basePath('/workspace/booking')
  .get('/', (call) => {
    const { town } = call.var;
    const q = text(call.req.query('q'), 200);
    // The search runs before the paging, so pages are cut from the matches and not from the whole
    // list.
    const shows = comingFirst(town, showsWith(town, member(call), 'manage')).filter(({ title, venue, date }) =>
      matches(q, title, venue, date),
    );
    const { items, ...paging } = pageFrom(call, shows, pageLength);
    return call.json({
      q,
      shows: { ...paging, items: items.map(listed) },
    } satisfies BookingIndex);
  })
  .get('/artist/:id', (call) => {
    const { town, band, rights } = workFor(call);
    const q = text(call.req.query('q'), 200);
    // Without the right to read offers this list is empty, while the confirmed shows below are
    // still given. The search comes after the mapping, so it compares the status as shown:
    // "countered" finds offers with an open counter.
    const sent = (rights.read ? sentOffersTo(town, band.id) : [])
      .map((offer) => {
        const { title, date } = offeredShow(town, offer);
        // A counterproposal still waits for production after the deadline of the offer.
        const isOpen = isOpenOffer(town, offer) || openCounter(town, offer);
        // Only an open offer turns into "cancelled" with its show. One that was already settled,
        // such as a declined offer, keeps its own state.
        return {
          id: offer.id,
          status: isOff(town, offer.show) && isOpen ? 'cancelled' : shownState(town, offer),
          slot: offer.slot,
          event: { id: offer.show, title, date },
        };
      })
      .filter(({ status, slot, event }) => matches(q, event.title, event.date, status, slot));
    // Unlike the offers above, a confirmed show that is off leaves the list altogether.
    const confirmed = confirmedShows(town, band.id).filter(
      ({ id, title, venue, date }) => !isOff(town, id) && matches(q, title, venue, date),
    );
    // Each list has its own page parameter, so turning the pages of one leaves the other where it
    // was.
    const { items: offers, ...offerPaging } = pageAt(call.req.query('offerPage'), sent, pageLength);
    const { items: shows, ...showPaging } = pageAt(call.req.query('showPage'), confirmed.map(listed), pageLength);
    return call.json({
      artist: { id: band.id, name: band.name },
      q,
      offers,
      offerPaging,
      shows,
      showPaging,
    } satisfies ArtistBookings);
  });
