/** Holds, the bill with its offers, and the approval to announce. */

import { holdState } from '../../booking/shared/hold-words.ts';
import { gapLabel, gapTone } from '../../booking/shared/roster-sort.ts';
import { normalizeState, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { preselected } from '../../kit/forms/decisions.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { checklist } from '../../kit/parts/steps.ts';
import { button, cluster, emptyLine, hint, note, panel } from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  AgencyRecord,
  HoldData,
  OfferRecord,
  ShowOperationsView as View,
} from '../../records/operations-records.ts';
import {
  type AgencyFormField,
  area,
  confirmationUpload,
  type Fields,
  fld,
  form,
  opt,
  requiredField,
  statusField,
} from '../shared/desk-form.ts';
import {
  assignmentBadge,
  confirmationMarkup,
  details,
  joined,
  lines,
  pill,
  recordHeading,
  records,
  showPath,
  usd,
} from '../shared/desk-parts.ts';
import { handoff } from '../shared/handoff.ts';

/**
 * The displayed status wins over the stored one, so a stored `offered` that is displayed as
 * `expired` counts as expired. An empty one falls back to the stored status.
 */
const stateOf = ({ displayStatus, data }: AgencyRecord<{ status: string }>): string => displayStatus || data.status;

const bookingFact = (record: AgencyRecord<{ status: string }>): Markup =>
  statusGroups([normalizeState('booking', stateOf(record))]);

const proofField = fld('proof', 'Written confirmation link', 'url');

/* ---- Holds ---- */

const holdFields = ({ venues, rights: { admin } }: View): Fields => [
  opt('venueId', 'Venue', [['', 'Select venue'], ...venues.map(({ id, name }) => [id, name] as const)]),
  requiredField('date', 'Show date', 'date'),
  fld('expires', 'Hold expires', 'date'),
  { ...statusField('requested', admin && 'held', admin && 'confirmed', 'released'), attributes: preselected },
  proofField,
  area('note', 'Notes'),
  confirmationUpload,
];

const holdFold = (view: View, hold: AgencyRecord<HoldData>): Markup => {
  const { venue, date, expires, status, note } = hold.data;
  // Only admins may change a hold once it is held or confirmed, which matches the choices that
  // holdFields gives them. The stored status decides here, not the displayed one, and whoever may
  // not edit reads the notes in place of the form.
  const mayEdit = view.rights.edit && (view.rights.admin || (status !== 'held' && status !== 'confirmed'));
  return details(
    recordHeading(
      venue,
      hold.displayStatus && assignmentBadge(hold.displayStatus, holdState(hold.displayStatus)),
      joined(dayLabel(date), expires && `expires ${dayLabel(expires)}`),
    ),
    [
      bookingFact(hold),
      confirmationMarkup(view, hold),
      mayEdit
        ? form(showPath(view, 'hold'), holdFields(view), { record: hold, button: 'Save venue hold' })
        : lines(['Notes', note]),
    ],
    { id: hold.id },
  );
};

const holdsPanel = (view: View): Markup => {
  // A request has no record to fill its fields from, so it starts with the date of the show and a
  // status that every editor may choose.
  const data = { date: view.event.date, status: 'requested' };
  const request = form(showPath(view, 'hold'), holdFields(view), { data, button: 'Save date request' });
  return panel('Date and venue holds', [
    records(view.holds, (hold) => holdFold(view, hold), 'No date holds yet.'),
    view.rights.edit && details('Request a date or hold', request, { boxed: true }),
  ]);
};

/* ---- The lineup ---- */

const offerFields = ({ rights }: View, status: Partial<AgencyFormField> = {}): Fields => [
  opt('slot', 'Lineup slot', ['primary', 'backup']),
  { ...statusField('candidate', 'contacted', 'offered', 'confirmed', 'declined', 'withdrawn'), ...status },
  fld('expires', 'Offer expires', 'date'),
  fld('followUp', 'Follow up on', 'date'),
  rights.financial && fld('guarantee', 'Guarantee (optional)', 'money'),
  proofField,
  fld('conflictChecked', 'Confirmed this band can play both shows if dates overlap', 'checkbox'),
  area('note', 'Contact history or confirmation note'),
];

const offerForm = (view: View, offer: OfferRecord): Markup => {
  const { artistId } = offer.data;
  // An offer with an artistId sends that id along and shows no name field; without one, the artist
  // is outside the roster and the name can be typed.
  const name = !artistId && fld('name', 'Artist name if outside the roster');
  return form(showPath(view, 'offer'), [name, ...offerFields(view, { attributes: preselected }), confirmationUpload], {
    record: offer,
    values: artistId ? { artistId } : {},
    button: 'Save artist',
  });
};

/**
 * Without a gap nothing is drawn, and the form needs view.reviewGap as well. A decision carries
 * the basis and revision of the gap as it was drawn, so the request says which state of it was
 * judged.
 */
const gapReview = (view: View, { gap, rosterId = '' }: OfferRecord): Value =>
  gap && [
    html`<p class="roster-gap" data-gap-tone="${gapTone(gap.days)}">${gapLabel(gap)} · K.X ${gap.status}</p>`,
    view.reviewGap &&
      details(
        'Review booking gap',
        form(
          showPath(view, 'booking-gap'),
          [
            opt('status', 'K.X decision', [['', 'Choose…'], 'approved', 'declined']),
            requiredField('reason', 'Decision reason'),
          ],
          {
            values: { artistId: rosterId, basis: gap.basis, gapRevision: gap.revision },
            key: rosterId,
            button: 'Save decision',
          },
        ),
        { id: `gap-${rosterId}`, boxed: true },
      ),
  ];

const offerFold = (view: View, offer: OfferRecord): Markup => {
  const { name, slot, guarantee, followUp, note: notes } = offer.data;
  // Comparing with null keeps a guarantee of 0 in the line; a plain truth test would treat it like
  // a missing one.
  const small = joined(
    capitalised(slot),
    guarantee != null && usd(guarantee),
    followUp && `follow up ${dayLabel(followUp)}`,
  );
  return details(
    recordHeading(name, offer.displayStatus, small),
    [
      gapReview(view, offer),
      bookingFact(offer),
      confirmationMarkup(view, offer),
      view.rights.edit ? offerForm(view, offer) : lines(['Notes', notes]),
    ],
    { id: offer.id },
  );
};

/** The roster picker is as large as the rest of the tab, so on a first visit it loads after the page. */
let batch: typeof import('./lineup-batch.ts') | undefined;
/**
 * fillLineupSlot gets only an element, so the view comes from here. Each draw without the module
 * overwrites it, and the picker is thus drawn for the latest view, not for the one that was
 * current when loading began.
 */
let waitingView: View;

/**
 * A failed import leaves `batch` unset, so the next call tries again; after a success the same
 * module is returned without another import.
 */
export const loadLineupBatch = async () => {
  batch ??= await import('./lineup-batch.ts');
  return batch;
};

/**
 * Drawing is synchronous and cannot wait for the import, so draws before it has loaded leave a
 * busy slot for fillLineupSlot to replace.
 */
const lineupBatch = (view: View): Markup => {
  if (batch) return batch.lineupBatch(view, offerFields(view));
  waitingView = view;
  return html`<div class="lineup-slot" data-lineup-slot aria-busy="true"></div>`;
};

export const fillLineupSlot = async (slot: Element): Promise<void> => {
  const again = button('Try again', { small: true, attributes: html`data-agency-refresh` });
  // By the time the first handler runs, `batch` is set, so lineupBatch returns the picker and not
  // another slot. The second handler answers a failed load only; an error while drawing the picker
  // rejects the whole call.
  const drawn = await loadLineupBatch().then(
    () => lineupBatch(waitingView),
    () => note('error', 'The roster could not be loaded.', { actions: again }),
  );
  const around = slot.parentElement;
  // A redraw during the load may have taken this slot off the page, and then nothing is drawn or
  // announced for it.
  if (!around || !slot.isConnected) return;
  fill(around, drawn);
  // These fields appear later than the rest of the page, so the event bubbles to tell listeners
  // further out about them.
  around.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
};

const isClosed = (offer: OfferRecord): boolean =>
  ['declined', 'withdrawn', 'cancelled', 'expired'].includes(stateOf(offer));

export const lineupPanel = (view: View): Markup => {
  const { offers, rights, event } = view;
  // Each offer lands in exactly one of the two lists, as both use isClosed. The form for adding
  // opens by itself only when there are no offers at all: with a single declined offer it starts
  // shut, although the list of open offers is empty.
  const closed = offers.filter(isClosed);
  const draw = (offer: OfferRecord) => offerFold(view, offer);
  return panel('Lineup and backups', [
    cluster([
      view.rosterAccess && pill(path`#/staff-show/${event.id}/roster`, 'Band roster'),
      pill(path`#/work/flow/terms/${event.id}`, 'Offers and counteroffers'),
      pill(path`#/staff-show/${event.id}/incidents`, 'Report a production incident'),
    ]),
    rights.edit && details('Add or create lineup artists', lineupBatch(view), { open: !offers.length, boxed: true }),
    records(
      offers.filter((offer) => !isClosed(offer)),
      draw,
      'Add primary and backup artists to build the bill.',
    ),
    closed.length > 0 &&
      details(`Booking history · ${closed.length}`, records(closed, draw), { id: 'booking-history', boxed: true }),
  ]);
};

/* ---- The announcement ---- */

const announcementPanel = (view: View): Markup => {
  const { announcement: decision, ticketHandoff } = view.booking;
  // Without a decision the empty object leaves the status undefined: the line about the checklist
  // is shown, and editors still get the form.
  const { status, current, note: said } = decision?.data ?? {};
  const { edit, admin } = view.rights;
  const fields = [
    statusField('review_requested', admin && 'approved', admin && 'changes_requested'),
    area('note', 'Review note'),
  ];
  // An approval counts only while it is current. Otherwise the badge reads booking_changed and the
  // handoff is left out, even though the stored status is still `approved`.
  return panel('Announcement approval', [
    status
      ? [cluster(assignmentBadge(current ? status : 'booking_changed')), lines(['Decision note', said])]
      : emptyLine('Finish the booking checklist to request review.'),
    edit &&
      form(showPath(view, 'announcement'), fields, {
        record: decision,
        single: true,
        data: {},
        button: 'Record decision',
      }),
    status === 'approved' &&
      current && [
        note('info', 'Enter these details in Ticket Tailor, then link the published event from Show plan.'),
        handoff('Ticket Tailor handoff', ticketHandoff),
      ],
  ]);
};

const statusPanel = ({ booking: { stage, checklist: checks } }: View): Markup =>
  panel(
    'Booking status',
    checklist(
      checks.map(({ label, done }) => ({
        label,
        state: done ? 'done' : 'open',
        said: done ? 'complete' : 'incomplete',
      })),
      { className: 'booking-checklist' },
    ),
    { line: stage },
  );

export const bookingTab = (view: View): Value => [
  statusPanel(view),
  holdsPanel(view),
  lineupPanel(view),
  hint('Booking updates the show plan as u save changes.'),
  !view.event.published && announcementPanel(view),
];
