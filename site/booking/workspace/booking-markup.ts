/** Shared markup for the pages of the booking workspace. */
import { path } from '../../kit/answers.ts';
import { area, hiddenFields, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { pager } from '../../kit/parts/pager.ts';
import { searchBar } from '../../kit/parts/search-bar.ts';
import { deskHead, dotted, formFrame, formGrid, stamp, statusLine, submitButton } from '../../kit/parts.ts';
import type { WayBack } from '../../kit/return-links.ts';
import { clockText, eventLocalTimeLabel } from '../../kit/time/clock-display.ts';
import { instantLabel } from '../../kit/time/labels.ts';
import type { BookingPaging, BookingShow } from '../../records/booking-records.ts';
import { notRecorded } from '../shared/offer-terms.ts';

/**
 * The start of the page addresses, which live in the hash. Server paths start from `showRoute`
 * instead, and the two must not be swapped.
 */
export const home = '#/work/booking';

export const backToBooking: WayBack = { href: home, label: 'Back to Booking' };

/**
 * For show `s1` and panel `offers` this gives `#/work/booking/s1?panel=offers`. `boardPage` reads
 * the panel back under the same name, so the two must change together.
 */
export const boardHref = (show: string, panel: string): string => home + path`/${show}?panel=${panel}`;

export const backToPanel = (show: string, panel: string, name: string): WayBack => ({
  href: boardHref(show, panel),
  label: `Back to ${name}`,
});

/**
 * Leads to the artist's own list of bookings, whereas `backToPanel` leads to a panel of
 * production's board.
 */
export const backToArtist = (artist: string): WayBack => ({
  href: home + path`/artist/${artist}`,
  label: 'Back to Bookings',
});

/**
 * A path on the server, not an address for a link. Callers append the rest: `/lineup` for the
 * order, `/offer/` or `/advance/` with an id for one record.
 */
export const showRoute = (show: string): string => path`/workspace/booking/show/${show}`;

/** A day, or an instant in the device's zone. */
export const when = (value?: string): string => instantLabel(value, { zone: 'device', empty: notRecorded });

/**
 * Uses `||`, so an empty venue also gets the replacement text.
 */
export const venueOf = ({ venue }: { venue: string }): string => venue || 'Venue not confirmed';

/**
 * `showTime` is preferred to the general `time`, and the text for a missing start appears when
 * neither gives a readable clock time. The doors have no such text and are left out when unknown.
 */
const factsOf = (event: BookingShow): Markup =>
  dotted(
    when(event.date),
    event.timeZone ? eventLocalTimeLabel(event.timeZone) : 'Time zone not recorded',
    venueOf(event),
    clockText(event.showTime || event.time) || 'Public start not confirmed',
    event.doorsTime && `Public doors: ${clockText(event.doorsTime)}`,
  );

const privacyOf = ({ published }: BookingShow): Markup =>
  published ? stamp('published', 'Public listing / booking stays private') : stamp('private', 'Private production');

/** The page of an offer or an advance also passes its `show`. */
export const bookingHead = (title: string, event?: BookingShow, back: WayBack | null = backToBooking): Markup =>
  deskHead({
    title,
    back: back ?? undefined,
    eyebrow: 'Crew HQ / Booking & advance',
    line: event && [event.title !== title && `${event.title} · `, factsOf(event)],
    actions: event && privacyOf(event),
  });

/**
 * `key` names the part of the address that holds the page number, so that two lists on one page
 * can turn separately. The search in the workspace sets `page`, `offerPage` and `showPage` back to
 * 1; a further key would have to be added there.
 */
export const morePages = (hash: string, { page, more }: BookingPaging, key = 'page', label = 'Pages'): Markup =>
  pager({ hash, key, page, more, label, next: 'More' });

/**
 * `kept` goes along as hidden fields, for values that the search must carry besides the typed
 * text.
 */
export const searchForm = (label: string, q: string, search: string, kept = {}): Markup =>
  searchBar({
    attributes: html`data-booking-action="search"`,
    search: [hiddenFields(kept), input('q', label, q, 'search', html`maxlength="200"`)],
    apply: search,
  });

export const textArea = (name: string, label: string, value: Value = '', required = false): Markup =>
  area(name, label, value, html`maxlength="3000" rows="2" ${required && html`required`}`);

export const textLine = (name: string, label: string, value: Value = '', required = false): Markup =>
  input(name, label, value, 'text', html`maxlength="200" ${required && html`required`}`);

/**
 * What a form needs besides its action. `route` is required because the handlers read the
 * destination from the form itself rather than from the page's address.
 */
interface BookingForm {
  /** The server path for which it was drawn. */
  route: string;
  /** Distinguishes it from other forms with the same action on the page. */
  key?: string;
  /**
   * Values the member does not type but the server needs, such as the id and revision of the
   * record that was drawn.
   */
  hidden?: Record<string, string | number>;
  fields?: Value;
  /** Replaces the grid of `fields`. */
  body?: Value;
  button?: string;
  /** For a form that is not the main one on its page. */
  quiet?: boolean;
  attributes?: Markup;
}

/**
 * The attributes written here are the link to the workspace: `routeOf` reads the route and
 * `formsOf` finds forms by their action. For action `review_item` and key `r7` the form is
 * identified as `review_item|r7`. Two forms with the same action and key on one page could not be
 * told apart.
 */
export const bookingForm = (
  action: string,
  { route, key = '', hidden = {}, fields, body, button, quiet, attributes }: BookingForm,
): Markup => {
  // Identifies the button, so that it keeps the focus when its text changes.
  const sends = html`data-sends="${action}|${key}"`;
  // Two actions show their result inside the form, so the bar reserves a place for it. The
  // comparison's place starts hidden and has a `tabindex` so that it can take the focus. The
  // download handler writes to its status line without checking that it exists, so that line must
  // stay.
  return formFrame({
    attributes: html`data-booking-action="${action}" data-booking-key="${key}" data-key="${action}|${key}" data-booking-route="${route}" ${attributes}`,
    body: [hiddenFields(hidden), fields && formGrid(fields), body],
    actions: quiet
      ? html`<button class="pill" ${sends}>${button}</button>`
      : submitButton(button, { attributes: sends }),
    bar: [
      action === 'compare' && html`<div data-booking-preview data-keep="comparison" tabindex="-1" hidden></div>`,
      action === 'download' && statusLine('', { attributes: html`data-booking-success` }),
    ],
  });
};
