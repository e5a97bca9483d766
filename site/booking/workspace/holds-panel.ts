/** A show's venue holds. */

import { path } from '../../kit/answers.ts';
import { input, type PickerItem, select } from '../../kit/forms/form-controls.ts';
import { html, type Markup } from '../../kit/markup.ts';
import { classes } from '../../kit/parts/extras.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { parted } from '../../kit/parts/parted.ts';
import { saidOnce } from '../../kit/parts/said-once.ts';
import {
  dotted,
  emptyLine,
  type Fact,
  fieldGroup,
  fold,
  note,
  recordList,
  recordRow,
  section,
  stamp,
} from '../../kit/parts.ts';
import type { BookingBoard, VenueHold } from '../../records/booking-records.ts';
import { holdState } from '../shared/hold-words.ts';
import { slashed } from '../shared/offer-terms.ts';
import { boardHref, bookingForm, showRoute, textArea, textLine, when } from './booking-markup.ts';

export const marked = (state: string, label: string, isForReview: boolean): Markup =>
  stamp(state, label, { attributes: html`data-mark="${isForReview ? 'review' : 'recorded'}"` });

/** The venue of a hold stays a choice when it has left the list. */
export const venueChoices = (
  { venues }: BookingBoard,
  { venueId, venue = '' }: Partial<VenueHold> = {},
): PickerItem[] => [
  ['', 'Choose venue'],
  ...venues.map(({ id, name, room }): PickerItem => [id, slashed(name, room)]),
  ...(venueId && !venues.some(({ id }) => id === venueId) ? [[venueId, venue] as const] : []),
];

const reserving: PickerItem[] = [
  ['held', 'Held / tentative'],
  ['confirmed', 'Confirmed'],
  ['released', 'Released'],
];

const holdEditor = (board: BookingBoard, hold: Partial<VenueHold>): Markup => {
  const { id, revision = 0, priorRequestId } = hold;
  const asksAgain = !id && priorRequestId;
  const reserves = board.rights.canReserve && !asksAgain;
  const states: PickerItem[] = reserves ? reserving : id ? [['released', 'Withdraw request']] : [];
  return bookingForm('hold', {
    route: showRoute(board.event.id) + path`/hold/${id ?? 'new'}`,
    key: id ?? (asksAgain ? `followup-${priorRequestId}` : 'new'),
    hidden: { revision, ...(asksAgain && { priorRequestId }) },
    button: reserves ? 'Save hold' : 'Save venue request',
    fields: [
      fieldGroup('The date', [
        select('venueId', 'Venue / actual room', venueChoices(board, hold), hold.venueId),
        input('date', 'Requested show date', hold.date, 'date', html`required`),
        select('status', 'State', [['requested', 'Request only'], ...states], hold.status),
        input('expires', 'Review deadline / expiry', hold.expires, 'date'),
      ]),
      fieldGroup('The venue’s side', [
        textLine('contactName', 'Venue contact name', hold.contactName),
        textLine('contactMethod', 'Contact method / provided by venue', hold.contactMethod),
        input(
          'queuePosition',
          'Actual queue position / optional',
          hold.queuePosition,
          'number',
          html`min="1" max="999"`,
        ),
        input('proof', 'Confirmation link / optional', hold.proof, 'url'),
        textArea('note', 'Hold notes / confirmation', hold.note),
      ]),
    ],
  });
};

const holdFacts = ({ date, expires, ownerLabel }: VenueHold): (Fact | false)[] => [
  ['Requested date', when(date)],
  Boolean(expires) && ['Review deadline', when(expires)],
  Boolean(ownerLabel) && ['Review owner', ownerLabel],
];

const hasEnded = ({ displayStatus }: VenueHold): boolean => /expired|released/.test(displayStatus);

const receipt = (
  board: BookingBoard,
  hold: VenueHold,
  own: readonly (Fact | false)[],
  focused: string | null,
): Markup => {
  const { id, displayStatus: state, venueId, venue, date } = hold;
  const linkTo = (other: string | undefined, label: string) =>
    other && html`<a href="${boardHref(board.event.id, 'holds')}${path`&hold=${other}`}">${label}</a>`;
  const contact = slashed(hold.contactName, hold.contactMethod);
  const { edit } = board.rights;
  const others = [
    linkTo(hold.priorRequestId, 'Open original request'),
    linkTo(hold.followup, 'Open follow-up request'),
  ];
  const form =
    edit &&
    ((hold.editable && { title: 'Edit this request', of: hold }) ||
      (hold.reask && { title: 'Ask again', of: { venueId, venue, date, priorRequestId: id } }));
  return recordRow({
    title: html`<h3>${parted(venue, hold.room)}</h3>`,
    line: [
      ...own.map((fact) => fact && html`${fact[0]} ${fact[1]}`),
      contact,
      // The first of them says it for all.
      hold === board.holds.find(({ displayStatus }) => displayStatus === 'requested') &&
        'K.X. Booking reviews this request. A request doesn’t reserve the room.',
      ...(form ? [] : others),
    ],
    stamp: marked(state, holdState(state), state === 'requested'),
    more:
      form && fold(form.title, [others.some(Boolean) && html`<p>${dotted(...others)}</p>`, holdEditor(board, form.of)]),
    body: hold.conflict && note('error', 'This room has a conflicting reservation'),
    className: 'booking-record',
    attributes: html`id="hold-${id}" data-id="${id}" ${id === focused && html`tabindex="-1" data-booking-focus`}`,
  });
};

export const holdsPanel = (board: BookingBoard, focused: string | null): Markup => {
  const { holds, rights, event } = board;
  const { common, own, unless } = saidOnce(holds.map(holdFacts));
  const said = common.map((fact) => fact && html`${fact[0]} ${fact[1]}`);
  const asking = rights.canReserve ? 'Request or record a venue hold' : 'Request a venue date';
  const drawn = (areEnded: boolean): Markup =>
    recordList(
      holds.flatMap((hold, at) => (hasEnded(hold) === areEnded ? receipt(board, hold, own[at] ?? [], focused) : [])),
    );
  const ended = holds.filter(hasEnded);
  return section(
    'Venue holds',
    [
      rights.edit &&
        html`<aside class="booking-asking" aria-label="Venue hold actions">${headForm(asking, holdEditor(board, { date: event.date }))}</aside>`,
      holds.length
        ? [
            drawn(false),
            ended.length > 0 &&
              fold('Ended requests', drawn(true), {
                due: ended.length,
                open: ended.length === holds.length || ended.some(({ id }) => id === focused),
              }),
          ]
        : emptyLine('No holds recorded. A request doesn’t reserve a venue.'),
    ],
    {
      className: classes('booking-holds', (rights.canReserve || common.length > 0) && 'full-head'),
      line: common.length > 0 && [unless && `${unless} `, dotted(...said)],
    },
  );
};
