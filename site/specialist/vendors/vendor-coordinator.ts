/** The Vendor Desk: applications and agreements, for all upcoming shows or for one. */
import { path } from '../../kit/answers.ts';
import { area, input } from '../../kit/forms/form-controls.ts';
import { html, type Markup, type Value } from '../../kit/markup.ts';
import { factColumns } from '../../kit/parts/fact-columns.ts';
import { figures } from '../../kit/parts/figures.ts';
import { showFinder } from '../../kit/parts/show-finder.ts';
import {
  actions,
  button,
  deskHead,
  facts,
  fold,
  foldList,
  formGrid,
  linkButton,
  recordList,
  recordRow,
  section,
  stamp,
  submitButton,
  workSpace,
} from '../../kit/parts.ts';
import type { ScreenHelpers } from '../../kit/room.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { counted } from '../../kit/words.ts';
import type { VendorBooking, VendorDesk, VendorShow } from '../../records/vendor-records.ts';
import {
  applicationFacts,
  bookingForm,
  bookingHref,
  coordinatorStamp,
  hasSlot,
  logisticsHref,
  setupFacts,
  showLine,
  waitsFor,
} from './vendor-markup.ts';
import './vendor-desk.css';

/**
 * `showHref` appends a show's id to this address, and the page of one show uses it as its way
 * back.
 */
const deskHref = '#/work/staff/vendors';

/**
 * The same form serves the first offer and a later change. The terms start from the newest
 * version, which is the last of the array, or empty if there is none. The answer date is carried
 * over just while the offer is still open, so changing an accepted agreement starts without the
 * old deadline.
 */
const termsForm = (booking: VendorBooking): Markup =>
  bookingForm(
    booking,
    'offer',
    'Vendor offer sent.',
    formGrid([
      area(
        'brief',
        'Terms: fee, space, hours, what is provided',
        booking.versions.at(-1)?.brief,
        html`required maxlength="6000" rows="3"`,
      ),
      input('expires', 'Answer by / optional', booking.state === 'offered' ? booking.expires : '', 'date'),
    ]),
    submitButton(booking.slot ? 'Offer a new version' : 'Offer agreement'),
  );

/**
 * For a cancelled show the notice takes the place of the venue, so the column layout stays the
 * same.
 */
const placeOf = ({ cancelled, venue }: VendorShow): Value => (cancelled ? html`<b>Show cancelled</b>` : venue);

/** Column widths in rem. Vendor: date, show, venue, person. Show: date, venue, number of vendors. */
const columns = [7, 12, 9, 8];

/** On the page of one show, the show's name and date are left out. */
const bookingFold = (booking: VendorBooking, ofShow: boolean): Markup => {
  const { name, show, state, slot, ownerName, arrivedAt } = booking;
  // The form is built for each booking but placed in the fold just for a submitted application,
  // inside a second fold, so that declining takes an extra step.
  const refusal = bookingForm(
    booking,
    'refuse',
    'The vendor was told.',
    area('reply', 'Reply to the vendor / optional', '', html`maxlength="1600" rows="2"`),
    button('Decline application', { submit: true }),
  );
  // What the fold offers follows the state: a submitted application can get an offer or a refusal,
  // an accepted one can be confirmed, and a booking with a slot links to its booth and agreement.
  // The agreement can be changed here while the vendor has an account name and has not arrived,
  // because an account holder has to accept the new version.
  return fold(
    name,
    [
      facts([...applicationFacts(booking), ...setupFacts(booking)]),
      state === 'accepted' && bookingForm(booking, 'confirm', 'Vendor confirmed.', '', submitButton('Confirm vendor')),
      state === 'submitted' && [termsForm(booking), foldList([fold('Not this time', refusal)])],
      slot && [
        actions([
          linkButton(logisticsHref(show.id, slot), 'Booth & setup', { small: true }),
          linkButton(bookingHref(booking), 'Agreement & packet', { small: true }),
        ]),
        ownerName &&
          !arrivedAt &&
          foldList([fold('Change the agreement', termsForm(booking), { line: 'The vendor has to accept it again.' })]),
      ],
    ],
    {
      line: ofShow
        ? [ownerName, booking.setup.spot]
        : factColumns(columns, [dayLabel(show.date, { empty: 'Date not set' }), show.title, placeOf(show), ownerName]),
      stamp: coordinatorStamp(booking),
      attributes: html`data-view-anchor="${booking.id}"`,
    },
  );
};

const showHref = ({ id }: VendorDesk['shows'][number]): string => deskHref + path`/${id}`;

const showRows = ({ shows, bookings }: VendorDesk): Value => {
  // Counts the bookings that hold a slot plus the applications still to be answered. A show with
  // one offered, one submitted and one not selected booking counts 2.
  const countOn = (id: string) =>
    bookings.filter((one) => one.show.id === id && (hasSlot(one) || one.state === 'submitted')).length;
  // With a count of 0 the third column gets false and not the words "0 vendors". `busy` and its
  // empty text rely on the same count.
  const rows = (list: VendorDesk['shows']) =>
    list.map((show) =>
      recordRow({
        title: show.title,
        href: showHref(show),
        line: factColumns(columns, [
          dayLabel(show.date, { empty: 'Date not set' }),
          placeOf(show),
          countOn(show.id) > 0 && counted(countOn(show.id), 'vendor'),
        ]),
        stamp: show.open && stamp('live', 'Taking applications'),
      }),
    );
  // A show is listed openly if it takes applications or has at least one counted booking; a count
  // of 0 is falsy.
  const busy = shows.filter(({ id, open }) => open || countOn(id));
  // `includes` compares the objects themselves, which works because `busy` was filtered from the
  // same array. Each show therefore lands in exactly one of the two lists.
  const others = shows.filter((show) => !busy.includes(show));
  return section('Shows', [
    recordList(rows(busy), {
      empty: 'No upcoming show has vendors yet.',
      columns: true,
      className: 'vendor-shows',
    }),
    others.length > 0 &&
      foldList([
        fold(
          `Other shows (${others.length})`,
          showFinder(
            others.map((show) => ({ title: show.title, href: showHref(show), date: show.date, line: placeOf(show) })),
          ),
        ),
      ]),
  ]);
};

const deskPage = (view: VendorDesk): Value => {
  const { show, bookings } = view;
  // `waitsFor` returns the text of the next action or undefined, and the filter uses it as a yes
  // or no. Bookings of a cancelled show wait for nothing and so fall into the second list.
  const waits = bookings.filter(waitsFor);
  // On the page of one show the flag is true, which makes each fold drop the columns that would
  // repeat the heading.
  const folds = (list: VendorBooking[]) => list.map((booking) => bookingFold(booking, Boolean(show)));
  const others = bookings.filter((one) => !waits.includes(one));
  // Confirmed bookings are counted here but drawn under Vendors, since a confirmed state has no
  // next action in `waitsFor`. With three confirmed and one setup card acknowledged, the figures
  // read 3 confirmed and 2 not read. The figures are left out when nothing waits and nothing is
  // confirmed.
  const confirmed = bookings.filter(({ state }) => state === 'confirmed');
  return [
    deskHead({
      title: 'Vendor Desk',
      line: show ? html`${show.title} · ${showLine(show)}` : 'Confirm vendors and coordinate booth setup.',
      back: show ? { href: deskHref, label: 'All shows' } : { href: '#/work/home', label: 'My work' },
      actions: show && linkButton(logisticsHref(show.id), 'Vendor logistics', { kind: 'primary' }),
    }),
    waits.length + confirmed.length > 0 &&
      figures([
        { label: 'Waiting for you', value: String(waits.length) },
        { label: 'Confirmed', value: String(confirmed.length) },
        { label: 'Setup card not read', value: String(confirmed.filter(({ setup }) => !setup.confirmed).length) },
      ]),
    section('Waiting for you', foldList(folds(waits), { empty: 'Nothing is waiting for you.', columns: true })),
    section(
      'Vendors',
      foldList(folds(others), {
        empty: 'No other vendors. Add one, or open applications, under Vendor logistics.',
        columns: true,
      }),
    ),
    !show && showRows(view),
  ];
};

/**
 * Without a show the request has no query, and the answer is drawn with the list of shows below
 * the bookings.
 */
export const createVendorCoordinatorUI = ({ api }: ScreenHelpers) => ({
  page: async (show?: string): Promise<Markup> =>
    workSpace(deskPage(await api(`/workspace/staff/vendors${show ? path`?show=${show}` : ''}`))),
});
