/** A show's venue holds. */

import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { cluster, emptyLine, fold, hint, note, recordList, recordRow, section, stamp } from '../../kit/parts.ts';
import type { BookingBoard, VenueHold } from '../../records/booking-records.ts';
import { holdState } from '../shared/hold-words.ts';
import { notRecorded, slashed } from '../shared/offer-terms.ts';
import { boardHref, bookingForm, showRoute, textArea, textLine, when } from './booking-markup.ts';

/**
 * `state` and the mark are independent: the caller decides whether a state needs somebody's
 * review, as the comparison does for a room conflict.
 */
export const marked = (state: string, label: string, isForReview: boolean): Markup =>
  stamp(state, label, { attributes: html`data-mark="${isForReview ? 'review' : 'recorded'}"` });

/** The venue of a hold stays in the list, even if it is no longer offered. */
export const venueChoices = (
  { venues }: BookingBoard,
  { venueId, venue = '' }: Partial<VenueHold> = {},
): PickerItem[] => [
  ['', 'Choose venue'],
  ...venues.map(({ id, name, room }): PickerItem => [id, slashed(name, room)]),
  ...(venueId && !venues.some(({ id }) => id === venueId) ? [[venueId, venue] as const] : []),
];

/**
 * These states are offered only to those who may reserve. `holdEditor` puts "Request only" in
 * front of them.
 */
const reserving: PickerItem[] = [
  ['held', 'Held / tentative'],
  ['confirmed', 'Confirmed'],
  ['released', 'Released'],
];

/**
 * One form serves three cases, told apart by the ids in `hold`: an `id` means editing, a
 * `priorRequestId` without an `id` means asking again, and neither means a new hold.
 */
const holdEditor = (board: BookingBoard, show: string, hold: Partial<VenueHold>): Markup => {
  const { id, revision = 0, priorRequestId } = hold;
  // A follow-up that is already saved has both ids and is edited like any other hold.
  const asksAgain = !id && priorRequestId;
  // Asking again is always a request, even for someone who may reserve, so the reserving states
  // and the "Save hold" button are withheld.
  const reserves = board.rights.canReserve && !asksAgain;
  // Someone who can't reserve may withdraw an existing request, which sends `released`. For a new
  // one, or a follow-up, "Request only" is the sole choice.
  const states: PickerItem[] = reserves ? reserving : id ? [['released', 'Withdraw request']] : [];
  // Several of these forms can stand on one page, so the key tells them apart: asking again after
  // hold `h1` gives `followup-h1`, while its route ends in `/hold/new`. A hold without a revision
  // sends 0.
  return bookingForm('hold', {
    route: showRoute(show) + path`/hold/${id ?? 'new'}`,
    key: id ?? (asksAgain ? `followup-${priorRequestId}` : 'new'),
    hidden: { revision, ...(asksAgain && { priorRequestId }) },
    button: reserves ? 'Save hold' : 'Save venue request',
    fields: [
      select('venueId', 'Venue / actual room', venueChoices(board, hold), hold.venueId),
      input('date', 'Requested show date', hold.date, 'date', html`required`),
      select('status', 'State', [['requested', 'Request only'], ...states], hold.status, preselected),
      input('expires', 'Review deadline / expiry', hold.expires, 'date'),
      textLine('contactName', 'Venue contact name', hold.contactName),
      textLine('contactMethod', 'Contact method / provided by venue', hold.contactMethod),
      input('queuePosition', 'Actual queue position / optional', hold.queuePosition, 'number', html`min="1" max="999"`),
      input('proof', 'Confirmation link / optional', hold.proof, 'url'),
      textArea('note', 'Hold notes / confirmation', hold.note),
    ],
  });
};

/**
 * Matches either word anywhere in the status. `holdsPanel` uses this for both of its lists, so
 * each hold lands in exactly one of them.
 */
const hasEnded = ({ displayStatus }: VenueHold): boolean => /expired|released/.test(displayStatus);

/**
 * One hold as a row, with at most one form folded beneath it. The row's `id` and `data-id` carry
 * the hold's id, and the focused hold also gets `tabindex="-1"`, which lets a script focus it
 * without adding a stop to the tab order.
 */
const receipt = (board: BookingBoard, show: string, hold: VenueHold, focused: string | null): Markup => {
  const { id, displayStatus: state, venueId, venue, date } = hold;
  // The hold is added with `&`, so `boardHref` has to return an address that already has a query.
  // With no other hold there is no link.
  const linkTo = (other: string | undefined, label: string) =>
    other && html`<a href="${boardHref(show, 'holds')}${path`&hold=${other}`}">${label}</a>`;
  const ways = [linkTo(hold.priorRequestId, 'Open original request'), linkTo(hold.followup, 'Open follow-up request')];
  const contact = slashed(hold.contactName, hold.contactMethod);
  // Editing wins if a hold is both editable and open to asking again. The second case passes the
  // old id as `priorRequestId` and leaves out `id`, which is how `holdEditor` recognises it. The
  // venue's name goes along so that `venueChoices` can still list a venue that is no longer
  // offered.
  const form =
    board.rights.edit &&
    ((hold.editable && { title: 'Edit this request', of: hold }) ||
      (hold.reask && { title: 'Ask again', of: { venueId, venue, date, priorRequestId: id } }));
  return recordRow({
    title: html`<h3>${slashed(venue, hold.room)}</h3>`,
    line: [
      `Requested date ${when(date)}`,
      `Review deadline ${when(hold.expires)}`,
      `Review owner ${hold.ownerLabel || notRecorded}`,
    ],
    stamp: marked(state, holdState(state), state === 'requested'),
    more: form && fold(form.title, holdEditor(board, show, form.of)),
    body: [
      hold.conflict && note('error', 'This room has a conflicting reservation'),
      state === 'requested' && hint('K.X. Booking reviews this request. A request doesn’t reserve the room.'),
      ways.some(Boolean) && cluster(ways),
      contact && hint(contact),
    ],
    attributes: html`id="hold-${id}" data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}`,
  });
};

/**
 * Current holds come first and ended ones go into a fold. The fold starts open when every hold has
 * ended, as the list would otherwise look empty, or when the focused hold is among them, as it
 * would otherwise be hidden. With three holds of which one has ended, it stays closed unless that
 * one is focused.
 */
export const holdsPanel = (board: BookingBoard, show: string, focused: string | null): Markup => {
  const { holds, rights, event } = board;
  const drawn = (list: VenueHold[]): Markup => recordList(list.map((hold) => receipt(board, show, hold, focused)));
  const ended = holds.filter(hasEnded);
  // The wording follows the right to reserve, as the choice of states in `holdEditor` does.
  const asking = rights.canReserve ? 'Request or record a venue hold' : 'Request a venue date';
  return html`<div class="booking-columns">
    ${section(
      'Venue holds',
      holds.length
        ? [
            drawn(holds.filter((hold) => !hasEnded(hold))),
            ended.length > 0 &&
              fold('Ended requests', drawn(ended), {
                due: ended.length,
                open: ended.length === holds.length || ended.some(({ id }) => id === focused),
              }),
          ]
        : emptyLine('No holds recorded. A request doesn’t reserve a venue.'),
    )}
    ${rights.edit && html`<aside aria-label="Venue hold actions">${fold(asking, holdEditor(board, show, { date: event.date }), { boxed: true })}</aside>`}
  </div>`;
};
