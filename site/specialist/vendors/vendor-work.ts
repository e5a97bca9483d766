/** Vendor Work: a member applies for a spot, and follows the agreement and the setup packet of each booking. */
import { path } from '../../kit/answers.ts';
import { area, consent, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import {
  actionBar,
  asTyped,
  button,
  deskHead,
  emptyLine,
  facts,
  fileLine,
  fold,
  foldList,
  formFrame,
  formGrid,
  hint,
  linkButton,
  note,
  panel,
  recordList,
  recordRow,
  section,
  split,
  submitButton,
  wide,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { pictures } from '../../kit/small-markup.ts';
import { dayLabel, recordedLabel } from '../../kit/time/labels.ts';
import { nightInZone } from '../../kit/time/scene-clock.ts';
import type { VendorBooking, VendorWork } from '../../records/vendor-records.ts';
import {
  applicationFacts,
  bookingForm,
  bookingHref,
  bookingRoute,
  bookingStamp,
  hasSlot,
  needsFields,
  setupFacts,
  showLine,
} from './vendor-markup.ts';

const back = { href: '#/work/vending', label: 'Vendor Work' };

/**
 * Shared by the present and the past bookings, so both lists look alike.
 */
const bookingRow = (booking: VendorBooking): Markup =>
  recordRow({
    title: booking.show.title,
    href: bookingHref(booking),
    line: [booking.name, showLine(booking.show)],
    stamp: bookingStamp(booking),
  });

const overview = ({ isVendor, bookings, openShows }: VendorWork): Value => {
  // A show without a date does not count as past. The comparison is strict, so a show dated
  // exactly `nightInZone()` is still among the current bookings.
  const past = bookings.filter(({ show }) => show.date && show.date < nightInZone());
  // Members who are not vendors see the open shows too, but without the button to apply; the note
  // above tells them how to get it.
  const shows = openShows.map((show) =>
    recordRow({
      title: show.title,
      line: [showLine(show), show.note],
      actions:
        isVendor && linkButton(path`#/work/vending/apply/${show.id}`, 'Apply for a vendor spot', { small: true }),
    }),
  );
  // The current bookings are those not found in `past`, which holds the same objects, so no
  // booking appears twice. The past ones are drawn in reverse order from a copy.
  return [
    deskHead({
      title: 'Vendor Work',
      line: 'Apply for a table, agree the terms, and know where to set up.',
      back: { href: '#/work/home', label: 'My work' },
    }),
    !isVendor &&
      note('info', 'Add Vendor to your page to apply for a spot.', {
        actions: linkButton('#/me', 'My page', { small: true }),
      }),
    section(
      'Your bookings',
      recordList(bookings.filter((one) => !past.includes(one)).map(bookingRow), {
        empty: 'No vendor bookings yet.',
      }),
    ),
    section('Shows taking vendors', recordList(shows, { empty: 'No other show is taking applications right now.' })),
    past.length > 0 &&
      foldList([fold(`Past bookings (${past.length})`, recordList(past.toReversed().map(bookingRow)))]),
  ];
};

const applying = ({ openShows, usual, isVendor }: VendorWork, id?: string): Value => {
  // A member who is not a vendor, a missing id and a show that takes no applications all give
  // undefined here, and so end on the same page with one plain line.
  const show = isVendor ? openShows.find((one) => one.id === id) : undefined;
  if (!show)
    return [deskHead({ title: 'Apply for a vendor spot', back }), emptyLine('U can’t apply for this show right now.')];
  // The fields start from the member's `usual` values, while the products are left empty for each
  // show. The answer to this form carries the id of the new booking, with which `vendorForm` leads
  // on to its page.
  return [
    deskHead({ title: `Vend at ${show.title}`, line: showLine(show), back }),
    show.note && note('info', asTyped(show.note)),
    formFrame({
      boxed: true,
      body: formGrid([
        wide(input('name', 'Name of your stall', usual.name, 'text', html`required maxlength="200"`)),
        area('products', 'What would you sell, and at what prices?', '', html`required maxlength="1600" rows="3"`),
        needsFields(usual),
        fileLine('photo', 'Photo of your stall or goods / optional', {
          accept: pictures,
          attributes: html`data-carried`,
          hint: 'Up to 12 MB. Only those who coordinate this show’s vendors see it.',
        }),
      ]),
      bar: actionBar(submitButton('Send application')),
      attributes: html`data-vendor-form="${path`/workspace/vending/apply/${show.id}`}" data-done="Application sent." data-key="apply ${show.id}"`,
    }),
  ];
};

const agreement = (booking: VendorBooking): Markup => {
  const { versions, state, own, expires, show } = booking;
  // The versions are numbered in their stored order and reversed afterwards. With three versions,
  // `newest` is "Version 3" and `earlier` holds 2 and 1. `reverse` works on the new array from
  // `map`, so `booking.versions` keeps its order, and the times are given in the show's zone.
  const [newest, ...earlier] = versions
    .map(({ brief, at, acceptedAt }, index) => ({
      title: `Version ${index + 1}`,
      line: `Offered ${recordedLabel(at, show.timeZone)}${acceptedAt ? ` · accepted ${recordedLabel(acceptedAt, show.timeZone)}` : ''}`,
      terms: asTyped(brief || 'No terms were written down.'),
    }))
    .reverse();
  // With no versions the first element is undefined. The state then tells whether an answer is
  // still to come or the booking ended without an offer.
  if (!newest)
    return panel(
      'Vendor agreement',
      emptyLine(state === 'submitted' ? 'The coordinator has not answered yet.' : 'No agreement was offered.'),
    );
  // The number of versions equals the number of the newest one, so the sentence that the member
  // agrees to names the terms shown above it.
  const answers = [
    expires && hint(`Answer by ${dayLabel(expires)}.`),
    bookingForm(
      booking,
      'accept',
      'Agreement accepted.',
      consent('confirm', `I accept version ${versions.length} as it stands.`),
      submitButton('Accept agreement'),
    ),
  ];
  // The answer form needs the member's own booking, an open offer and a show that still takes
  // place. A coordinator looking at the page sees the terms without it. Earlier versions stay
  // readable in folds.
  return panel(
    'Vendor agreement',
    [
      newest.terms,
      own && state === 'offered' && !show.cancelled && answers,
      foldList(earlier.map(({ title, line, terms }) => fold(title, terms, { line }))),
    ],
    { line: `${newest.title} · ${newest.line}` },
  );
};

const packet = (booking: VendorBooking): Markup => {
  const { own, state, setup, setupShared, slot, canLogArrival, arrivedAt } = booking;
  // Acknowledging the setup and logging the arrival both need this: the viewer's own, confirmed
  // booking on a show that was not cancelled.
  const mayAct = own && state === 'confirmed' && !booking.show.cancelled;
  // The fields start from the values in `setup`, so saving without a change sends the same
  // requirements again.
  const needs = bookingForm(
    booking,
    'requirements',
    'Requirements saved.',
    formGrid(needsFields(setup)),
    button('Save requirements', { submit: true }),
  );
  // The hint about possible changes stays until the setup card is shared, and from then on the
  // card can be acknowledged. The requirements can be changed from the offer onwards, before the
  // booking is confirmed.
  return panel(slot ? 'Setup packet' : 'Your stall', [
    hasSlot(booking) &&
      !setupShared &&
      hint('Booth and times may still change. You will be told when the setup card is ready.'),
    facts(setupFacts(booking)),
    mayAct &&
      setupShared &&
      !setup.confirmed &&
      bookingForm(booking, 'acknowledge', 'Setup acknowledged.', '', submitButton('Acknowledge setup')),
    mayAct &&
      canLogArrival &&
      !arrivedAt &&
      bookingForm(booking, 'arrival', 'Vendor arrival logged.', '', submitButton('I have arrived')),
    own && hasSlot(booking) && foldList([fold('Change your requirements', needs)]),
  ]);
};

const bookingPage = (booking: VendorBooking & { coordinates: boolean }): Value => {
  const { name, show, own, state, arrivedAt, application, coordinates } = booking;
  // An open offer is declined; from any other state the member withdraws. The form below is the
  // same for both, with the action and the label exchanged.
  const [action, label] = state === 'offered' ? ['decline', 'Decline agreement'] : ['withdraw', 'Withdraw'];
  const leaving = bookingForm(
    booking,
    action,
    'The coordinator was told.',
    consent('confirm', 'I will not vend at this show.'),
    button(label, { submit: true, kind: 'danger' }),
  );
  // The main column has the agreement and the packet, the side column the application, if there is
  // one. The form for leaving is shown to the owner until arrival, and just for a submitted
  // application or a booking that holds a slot, so a closed booking has nothing to withdraw.
  return [
    deskHead({
      title: name,
      back,
      line: html`${show.title} · ${showLine(show)}`,
      ways: coordinates && linkButton(path`#/work/staff/vendors/${show.id}`, 'Open Vendor Desk'),
      actions: bookingStamp(booking),
    }),
    split(
      [agreement(booking), packet(booking)],
      [
        application && panel('Application', facts(applicationFacts(booking))),
        own &&
          !arrivedAt &&
          (state === 'submitted' || hasSlot(booking)) &&
          fold('Can’t make it?', leaving, { boxed: true }),
      ],
    ),
  ];
};

export const createVendorWorkUI = ({ api }: ScreenHelpers) => {
  const attributes = html`data-vendor-work`;
  // The overview and the application form need the same answer, and each drawing asks for it anew,
  // so the list of open shows is as fresh as the page.
  const readWork = () => api<VendorWork>('/workspace/vending');
  // Each method reads its data before it draws, so a failed request rejects and no half-filled
  // page is returned.
  return {
    overview: async (): Promise<Markup> => workSpace(overview(await readWork()), { attributes }),
    application: async (id: string): Promise<Markup> =>
      workSpace(bookingPage(await api(bookingRoute({ id }))), { attributes }),
    applying: async (show?: string): Promise<Markup> =>
      workSpace(applying(await readWork(), show), { attributes, width: 'form' }),
  };
};
