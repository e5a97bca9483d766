/** Holds, the bill with its offers, and the approval to announce. */

import { holdState } from '../../booking/shared/hold-words.ts';
import { rosterNameKey } from '../../booking/shared/roster-names.ts';
import { gapLabel, gapReason, gapTone } from '../../booking/shared/roster-sort.ts';
import { normalizeState, statusGroups } from '../../crew/shared/state-vocabulary.ts';
import { path } from '../../kit/answers.ts';
import { fill, html, type Markup, type Value } from '../../kit/markup.ts';
import { headForm } from '../../kit/parts/head-form.ts';
import { checklist } from '../../kit/parts/steps.ts';
import {
  button,
  cardLinks,
  cluster,
  emptyLine,
  foldingPanel,
  hint,
  note,
  recordList,
  recordRow,
} from '../../kit/parts.ts';
import { dayLabel } from '../../kit/time/labels.ts';
import { localToday } from '../../kit/time/scene-clock.ts';
import { capitalised } from '../../kit/words.ts';
import type {
  AgencyRecord,
  HoldData,
  OfferRecord,
  ShowOperationsView as View,
} from '../../records/operations-records.ts';
import {
  area,
  confirmationUpload,
  type Fields,
  fld,
  form,
  group,
  opt,
  requiredField,
  statusField,
} from '../shared/agency-form.ts';
import {
  assignmentBadge,
  confirmationMarkup,
  details,
  joined,
  lines,
  panel,
  pill,
  recordHeading,
  records,
  showPath,
  usd,
} from '../shared/agency-markup.ts';
import { handoff } from '../shared/handoff.ts';

const stateOf = ({ displayStatus, data }: AgencyRecord<{ status: string }>): string => displayStatus || data.status;

/** Only where the heading has no stamp that says so. */
const bookingFact = (record: AgencyRecord<{ status: string }>): Value =>
  !record.displayStatus && statusGroups([normalizeState('booking', stateOf(record))]);

const proofField = fld('proof', 'Written confirmation link', 'url');

/* ---- Holds ---- */

const holdFields = ({ venues, rights: { admin } }: View): Fields => [
  opt('venueId', 'Venue', [['', 'Select venue'], ...venues.map(({ id, name }) => [id, name] as const)]),
  requiredField('date', 'Show date', 'date'),
  fld('expires', 'Hold expires', 'date'),
  statusField('requested', admin && 'held', admin && 'confirmed', 'released'),
  proofField,
  area('note', 'Notes'),
  confirmationUpload,
];

const holdFold = (view: View, hold: AgencyRecord<HoldData>): Markup => {
  const { venue, date, expires, status, note } = hold.data;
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

const holdRequest = (view: View): Markup => {
  const venueId = view.venues.find(({ name }) => name === view.event.venue)?.id;
  const data = { date: view.event.date, status: 'requested', venueId };
  const request = form(showPath(view, 'hold'), holdFields(view), { data, button: 'Save date request' });
  return headForm('Request a date or hold', request);
};

const holdsPanel = (view: View): Markup =>
  panel(
    'Date and venue holds',
    records(view.holds, (hold) => holdFold(view, hold), 'No date holds yet.'),
    { line: 'A hold records what the venue itself promised. K.X approves the date from the Show Sheet’s request.' },
  );

/* ---- The lineup ---- */

const playsBoth = fld('conflictChecked', 'Confirmed this band can play both shows if dates overlap', 'checkbox');

const offerFields = ({ rights }: View): Fields => [
  opt('slot', 'Lineup slot', ['primary', 'backup']),
  statusField('candidate', 'contacted', 'offered', 'confirmed', 'declined', 'withdrawn'),
  fld('expires', 'Offer expires', 'date'),
  fld('followUp', 'Follow up on', 'date'),
  rights.financial && fld('guarantee', 'Guarantee (optional)', 'money'),
  proofField,
  playsBoth,
  area('note', 'Contact history or confirmation note'),
];

const offerForm = (view: View, offer: OfferRecord): Markup => {
  const { artistId } = offer.data;
  const name = !artistId && fld('name', 'Artist name if outside the roster');
  const [slot, status, expires, followUp, guarantee, ...confirmation] = offerFields(view);
  const fields = [
    group('The offer', name, slot, status, expires, followUp, guarantee),
    group('Confirmation', ...confirmation, confirmationUpload),
  ];
  return form(showPath(view, 'offer'), fields, {
    record: offer,
    values: artistId ? { artistId } : {},
    button: 'Save artist',
  });
};

const gapReview = (view: View, { gap, rosterId = '' }: OfferRecord): Value =>
  gap && [
    html`<p class="roster-gap" data-gap-tone="${gapTone(gap.days)}">${gapLabel(gap)} · K.X ${gap.status}</p>`,
    hint(gapReason(gap)),
    view.reviewGap &&
      details(
        'Review booking gap',
        form(
          showPath(view, 'booking-gap'),
          [opt('status', 'K.X decision', ['approved', 'declined']), requiredField('reason', 'Decision reason')],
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
  const isGapOpen = offer.gap?.status === 'pending';
  const small = joined(
    capitalised(slot),
    guarantee != null && usd(guarantee),
    followUp && `follow up ${dayLabel(followUp)}`,
    offer.askedForDay && `asked for ${dayLabel(offer.askedForDay)}`,
    isGapOpen && 'K.X decides on a short gap',
  );
  return details(
    recordHeading(name, offer.displayStatus, small),
    [
      offer.askedForDay &&
        note(
          'warning',
          `${name} was asked for ${dayLabel(offer.askedForDay)}. The show is on ${dayLabel(view.event.date)} now, and its answer counts for that day. To ask again, save a new “Offer expires”.`,
        ),
      gapReview(view, offer),
      bookingFact(offer),
      confirmationMarkup(view, offer),
      view.rights.edit ? offerForm(view, offer) : lines(['Notes', notes]),
    ],
    { id: offer.id, state: isGapOpen && 'unread' },
  );
};

/** The roster picker weighs as much as the rest of the tab, so on a first visit it follows the page. */
let batch: typeof import('./lineup-batch.ts') | undefined;
let waitingView: View;

export const loadLineupBatch = async () => {
  batch ??= await import('./lineup-batch.ts');
  return batch;
};

const lineupBatch = (view: View): Markup => {
  if (batch) return batch.lineupBatch(view, offerFields(view));
  waitingView = view;
  return html`<div class="lineup-slot" data-lineup-slot aria-busy="true"></div>`;
};

export const fillLineupSlot = async (slot: Element): Promise<void> => {
  const again = button('Try again', { small: true, attributes: html`data-agency-refresh` });
  const drawn = await loadLineupBatch().then(
    () => lineupBatch(waitingView),
    () => note('error', 'The roster could not be loaded.', { actions: again }),
  );
  const around = slot.parentElement;
  if (!around || !slot.isConnected) return;
  fill(around, drawn);
  around.dispatchEvent(new Event('kx-fields-drawn', { bubbles: true }));
};

const isClosed = (offer: OfferRecord): boolean =>
  ['declined', 'withdrawn', 'cancelled', 'expired'].includes(stateOf(offer));

/** They stood on the bill before any offer was recorded here. */
const actsWithoutOffer = ({ confirmedBands, offers }: View): string[] =>
  confirmedBands.filter((act) => !offers.some(({ data }) => rosterNameKey(data.name) === rosterNameKey(act)));

/** A bill of old stands without any offer, and nobody has to confirm it. */
const isLineupKept = ({ booking, offers }: View): boolean =>
  offers.length > 0 || booking.checklist.some(({ label, done }) => label === 'Primary lineup confirmed' && !done);

const bandOf = ({ artists }: View, act: string) =>
  artists.find((artist) => rosterNameKey(artist.name) === rosterNameKey(act));

/** Its row among the selected artists then begins as an offer. */
const askAct = (view: View, act: string): Value => {
  const band = bandOf(view, act);
  return (
    band &&
    button('Ask for terms', {
      attributes: html`data-offer-to="${band.id}" aria-label="Ask for terms: ${act}"`,
    })
  );
};

/** Whoever stands on the bill already need not be looked up on the roster again. */
const confirmAct = (view: View, act: string): Markup =>
  form(showPath(view, 'offer'), bandOf(view, act)?.nearest?.days === 0 ? [playsBoth] : [], {
    values: { name: act, slot: 'primary', status: 'confirmed' },
    button: `Confirm ${act}`,
    quiet: true,
  });

const billRow = (view: View, act: string): Markup => {
  const { date } = view.event;
  const isAskable = view.rights.edit && !(date && date < localToday());
  const isConfirmed = !isLineupKept(view);
  return recordRow({
    title: act,
    line: `On the bill · ${isConfirmed ? 'no terms yet' : 'not asked here yet'}`,
    stamp: isConfirmed && assignmentBadge('confirmed'),
    actions: isAskable && [askAct(view, act), !isConfirmed && confirmAct(view, act)],
  });
};

/** Whoever came to add artists finds the form for that open. */
export const lineupPanel = (view: View, { isForAdding = false } = {}): Markup => {
  const { offers, rights, event } = view;
  const closed = offers.filter(isClosed);
  const unlinked = actsWithoutOffer(view);
  const draw = (offer: OfferRecord) => offerFold(view, offer);
  return panel(
    'Lineup and backups',
    [
      recordList(
        unlinked.map((act) => billRow(view, act)),
        { className: 'in-columns bill-rows' },
      ),
      records(
        offers.filter((offer) => !isClosed(offer)),
        draw,
        unlinked.length ? undefined : 'Add primary and backup artists to build the bill.',
      ),
      unlinked.length > 0 &&
        rights.edit &&
        isLineupKept(view) &&
        hint('Confirm a band only once it has said yes elsewhere: this does not ask it, and its members are told.'),
      rights.edit &&
        details('Add or create lineup artists', lineupBatch(view), {
          open: !offers.length && (isForAdding || !unlinked.length),
          boxed: true,
        }),
      closed.length > 0 &&
        details(`Booking history · ${closed.length}`, records(closed, draw), { id: 'booking-history', boxed: true }),
      cardLinks([
        view.rosterAccess && pill(path`#/staff-show/${event.id}/roster`, 'Band roster'),
        pill(path`#/work/flow/terms/${event.id}`, 'Offers and counteroffers'),
        pill(path`#/staff-show/${event.id}/incidents`, 'Report a production incident'),
      ]),
    ],
    {
      line:
        rights.edit &&
        event.published &&
        'This show is public. A primary artist whom u save as confirmed comes onto its public bill.',
    },
  );
};

/* ---- The announcement ---- */

const announcementPanel = (view: View): Markup => {
  const { announcement: decision, ticketHandoff } = view.booking;
  const { status, current, note: said } = decision?.data ?? {};
  const { edit, admin } = view.rights;
  const fields = [
    statusField('review_requested', admin && 'approved', admin && 'changes_requested'),
    area('note', 'Review note'),
  ];
  const decide = form(showPath(view, 'announcement'), fields, {
    record: decision,
    data: {},
    button: 'Record decision',
  });
  const isReady = view.booking.checklist.every(({ done }) => done);
  return panel('Announcement approval', [
    status
      ? [cluster(assignmentBadge(current ? status : 'booking_changed')), lines(['Decision note', said])]
      : emptyLine('Finish the booking checklist to request review.'),
    edit && (isReady ? decide : details('Record a decision', decide, { boxed: true })),
    status === 'approved' &&
      current && [
        note('info', 'Enter these details in Ticket Tailor, then link the published event from Show plan.'),
        handoff('Ticket Tailor handoff', ticketHandoff),
      ],
  ]);
};

const statusPanel = ({ booking: { stage, checklist: checks } }: View): Markup => {
  const open = checks.filter(({ done }) => !done).length;
  return foldingPanel(
    'Booking status',
    checklist(
      checks.map(({ label, done }) => ({
        label,
        state: done ? 'done' : 'open',
        said: done ? 'complete' : 'incomplete',
      })),
      { className: 'booking-checklist' },
    ),
    {
      line: `${stage} · Booking updates the show plan as u save changes.`,
      said: open ? `${open} of ${checks.length} open` : stage,
      className: 'agency-panel',
    },
  );
};

export const bookingTab = (view: View): Value => [
  view.rights.edit && holdRequest(view),
  statusPanel(view),
  holdsPanel(view),
  lineupPanel(view),
  !view.event.published && announcementPanel(view),
];
