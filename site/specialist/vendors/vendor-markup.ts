/** Texts and parts that the three vendor screens share. */

import { path } from '../../kit/answers.ts';
import { area, input, sentByButton } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factLine } from '../../kit/parts/fact-columns.ts';
import { showStamp } from '../../kit/parts/meanings.ts';
import { asTyped, button, dotted, type Fact, formFrame, stamp } from '../../kit/parts.ts';
import { clockText } from '../../kit/time/clock-display.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { VendorBooking, VendorNeeds, VendorShow } from '../../records/vendor-records.ts';

export const bookingHref = ({ id }: Pick<VendorBooking, 'id'>): string => path`#/work/vending/application/${id}`;

/**
 * The address for requests, not for the screen. `bookingForm` sends to it, the photo path extends
 * it, and `bookingHref` is its counterpart in the browser.
 */
export const bookingRoute = ({ id }: Pick<VendorBooking, 'id'>): string => path`/workspace/vending/application/${id}`;

/**
 * Without a slot the address is that of the whole show. With one, the slot is added as a last
 * part, which leads to that vendor's card.
 */
export const logisticsHref = (show: string, slot = ''): string =>
  path`#/staff-show/${show}/vendor-logistics` + (slot && path`/${slot}`);

export const showLine = ({ date, venue, cancelled }: VendorShow): Markup =>
  dotted(dayLabel(date, { empty: 'Date not set' }), venue, cancelled && html`<b>Show cancelled</b>`);

/**
 * An offer holds the slot before the vendor has accepted it, so its booth counts as taken. The
 * test goes by the state and not by the field `slot`.
 */
export const hasSlot = ({ state }: VendorBooking): boolean => ['offered', 'accepted', 'confirmed'].includes(state);

/**
 * The look and the words of the stamp for each state. Confirmed is absent because `bookingStamp`
 * words it by the progress of the setup.
 */
const states: Partial<Record<VendorBooking['state'], [state: string, label: string]>> = {
  submitted: ['submitted', 'Application sent'],
  not_selected: ['closed', 'Not selected'],
  offered: ['offered', 'Agreement offered'],
  accepted: ['accepted', 'Accepted'],
};

/**
 * A cancelled show overrides whatever the booking says, so this check comes first.
 */
export const bookingStamp = ({ state, arrivedAt, setup, setupShared, show }: VendorBooking): Markup => {
  if (show.cancelled) return showStamp('cancelled', 'Show cancelled');
  // A state that is not in the table uses its own name as the look and passes no label.
  const [like = state, label] = states[state] ?? [];
  if (state !== 'confirmed') return stamp(like, label);
  // From here on the booking is confirmed, and the furthest step wins. A vendor who arrived
  // without acknowledging the setup card is shown as "Arrived", not as "Setup card shared".
  if (arrivedAt) return stamp('arrived', 'Arrived');
  if (setup.confirmed) return stamp('ready', 'Setup acknowledged');
  return setupShared ? stamp('sent', 'Setup card shared') : stamp('pending', 'Setup pending');
};

/** The action that a booking waits for, in the same words as its button. */
const toDo: Partial<Record<VendorBooking['state'], string>> = {
  submitted: 'Offer or decline',
  accepted: 'Confirm vendor',
};

/**
 * The result serves as text for the stamp and as a yes or no for the desk's list of waiting
 * bookings, so an empty string would drop a booking from that list.
 */
export const waitsFor = ({ state, show }: VendorBooking): string | undefined =>
  show.cancelled ? undefined : toDo[state];

/** For coordinators: the next action, or else the state. */
export const coordinatorStamp = (booking: VendorBooking): Markup => {
  const waiting = waitsFor(booking);
  return waiting ? stamp('todo', waiting) : bookingStamp(booking);
};

/**
 * Used for a new application, with the member's usual values, and for changing a booking's
 * requirements. The defaults of 1 table and 0 outlets apply when a value is undefined; a stored 0
 * for tables stays 0.
 */
export const needsFields = ({
  category,
  tables = 1,
  outlets = 0,
  dimensions,
  needs,
  contact,
  phone,
  email,
}: Partial<VendorNeeds>): Value => {
  // One set of limits for both number fields: whole numbers from 0 to 20.
  const count = html`min="0" max="20" step="1"`;
  const short = html`maxlength="200"`;
  return [
    input('category', 'Kind of goods', category, 'text', short),
    input('dimensions', 'Footprint', dimensions, 'text', html`placeholder="6 × 3 ft" ${short}`),
    input('tables', 'Tables', String(tables), 'number', count),
    input('outlets', 'Power outlets', String(outlets), 'number', count),
    input('contact', 'Contact on the day', contact, 'text', short),
    input('phone', 'Phone', phone, 'tel', short),
    input('email', 'Email', email, 'email', short),
    area('needs', 'Access or other needs', needs, html`rows="2" maxlength="1600"`),
  ];
};

/**
 * Booth and arrival have a fallback text just for bookings with a slot; a mere application gets
 * the empty slot value instead of "Not assigned". The stall line appears once `tables` is defined,
 * so 0 tables still counts as an answer. The arrival is given in the show's time zone.
 */
export const setupFacts = ({ setup, slot, arrivedAt, show }: VendorBooking): Fact[] => [
  ['Booth', slot && (setup.spot || 'Not assigned')],
  ['Arrive', slot && (clockText(setup.call) || 'Not set')],
  ['Pack up by', clockText(setup.leave)],
  ['Instructions', setup.instructions && asTyped(setup.instructions)],
  [
    'Stall',
    setup.tables !== undefined &&
      factLine(setup.category, counted(setup.tables, 'table'), counted(setup.outlets ?? 0, 'outlet'), setup.dimensions),
  ],
  ['Needs', setup.needs && asTyped(setup.needs)],
  ['Contact', [setup.contact, setup.phone, setup.email].filter(Boolean).join(' · ')],
  ['Arrived', arrivedAt && recordedLabel(arrivedAt, show.timeZone)],
];

export const applicationFacts = (booking: VendorBooking): Fact[] => {
  const { application } = booking;
  // The button does not download by itself. It carries the request path, and the room's click
  // listener fetches the file from it.
  const photo =
    application?.photo &&
    button(`Download ${application.photo}`, {
      small: true,
      attributes: html`data-vendor-photo="${bookingRoute(booking)}/photo"`,
    });
  // `application` can be missing, as for a vendor whom a coordinator added, and then all three
  // values are empty.
  return [
    ['Sells', application && asTyped(application.products)],
    ['Photo', photo],
    ['Reply', application?.reply && asTyped(application.reply)],
  ];
};

/** A form for one booking. `done` is the message after saving. */
export const bookingForm = (
  booking: VendorBooking,
  action: string,
  done: string,
  body: Value,
  buttons: Value,
): Markup =>
  formFrame({
    body,
    actions: buttons,
    attributes: html`data-vendor-form="${bookingRoute(booking)}" data-vendor-action="${action}" data-done="${done}" data-id="${booking.id}" data-revision="${booking.revision}" data-key="${booking.id} ${action}" ${sentByButton}`,
  });
