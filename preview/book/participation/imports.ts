/** A ticket provider's report: previewed seat by seat, then applied exactly as it was previewed. */
import { Hono } from 'hono';
import { path } from '../../../site/kit/answers.ts';
import type { ProviderImport, ProviderImportRow } from '../../../site/records/participation-records.ts';
import type { Made } from '../../../site/records/plain-answers.ts';
import type { Account } from '../../account/people.ts';
import { tell } from '../../posts/notices.ts';
import { hour } from '../../server/clock.ts';
import { body, type Call, checkRevision, type Env, once, oneOf, refuse, revisionFor, text } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { audit } from '../../staff/audit.ts';
import { decideSeat, type Report, type SeatDecision, seatKey } from './seat-decisions.ts';
import { attendanceReviewer, hasBegun, memberFrom, personOf } from './views.ts';

/**
 * A decision without its `apply` function is plain data, which can be kept with the import after
 * the writes are done.
 */
type Decided = Omit<SeatDecision, 'apply'>;

/**
 * Keeps the rows as the preview read them. Applying works from these, and the apply request brings
 * no rows of its own.
 */
export interface StoredImport extends Report, Pick<ProviderImport, 'id'> {
  externalEventId: string;
  rows: ProviderImportRow[];
  /** The decision about each row, once the import was applied. */
  applied?: Decided[];
}

export const stores = () => ({ providerImports: new Map<string, StoredImport>() });

type Sent = Record<string, unknown>;

/**
 * Also the key by which `applyImport` finds the notice that `previewImport` sent, so both must
 * build the address here.
 */
const pageOf = ({ id }: Pick<StoredImport, 'id'>): string => path`#/work/participation/provider/${id}`;

const orderStates = ['valid', 'refunded', 'voided', 'cancelled', 'transferred'];

/**
 * An empty value comes back as an empty string, so optional times pass and a caller that needs one
 * adds its own refusal. `2020-01-01T20:00Z` becomes `2020-01-01T20:00:00.000Z`, while `2020-01-01
 * 20:00` is refused because it has no time zone.
 */
const instantFrom = (value: unknown, what: string): string => {
  const written = text(value, 40);
  // The pattern demands a time zone, and `Date.parse` rejects what fits the pattern but is no
  // date, such as month 13.
  const isInstant = /^\d{4}-\d\d-\d\d[T ]\d\d:\d\d.*(?:Z|[+-]\d\d:?\d\d)$/.test(written) && Date.parse(written);
  return (
    written &&
    (isInstant ? new Date(written).toISOString() : refuse(400, `${what} must be an ISO time with its time zone.`))
  );
};

const rowFrom = (town: Town, externalEventId: string, sent: Sent, index: number): ProviderImportRow => {
  // The index counts from 0 and the message from 1, so index 0 is reported as row 1.
  const at = `Row ${index + 1}:`;
  // A row without a seat ID gets seat `1`, so two such rows with the same ticket collide in
  // `refuseDoubles`. The two flags hold only for a real `true`; the string `true` counts as false.
  const row: ProviderImportRow = {
    index,
    externalEventId,
    ticketId: text(sent.ticketId, 200) || refuse(400, `${at} the ticket ID is empty.`),
    seatId: text(sent.seatId, 200) || '1',
    orderState: oneOf(orderStates, sent.orderState, `${at} the order state must be one of ${orderStates.join(', ')}.`),
    admitted: sent.admitted === true,
    scanAt: instantFrom(sent.scanAt, `${at} the admission timestamp`),
    refundAt: instantFrom(sent.refundAt, `${at} the refund timestamp`),
    purchasedAt: instantFrom(sent.purchasedAt, `${at} the purchase timestamp`),
    purchaseConfirmed: sent.purchaseConfirmed === true,
    personId: memberFrom(town, text(sent.personId)) ?? '',
    buyerId: memberFrom(town, text(sent.buyerId)) ?? '',
    identityEvidence: text(sent.identityEvidence, 1000),
  };
  // Naming an attendee or a buyer needs a reason for the match. A row that names neither may leave
  // it empty.
  if ((row.personId || row.buyerId) && !row.identityEvidence)
    refuse(400, `${at} say how the member match was established.`);
  return row;
};

/**
 * Reports the first value that already occurred in an earlier row. With `a`, empty, `a` it names
 * row 3. Empty values are passed over, so many rows may lack an attendee.
 */
const refuseDoubles = (values: string[], what: string): void => {
  const double = values.findIndex((value, index) => value && values.indexOf(value) < index);
  if (double >= 0) refuse(400, `Row ${double + 1} ${what}`);
};

/** The decisions. Until the import is applied, every read works them out again, as the ledger may have changed. */
const decisionsOf = (town: Town, held: StoredImport): Decided[] =>
  held.applied ?? held.rows.map((row) => decideSeat(town, held, row));

/**
 * Follows from the decisions instead of being counted up. If the ledger changes so that a seat
 * would be decided otherwise, the revision that a reviewer read no longer fits.
 */
export const revisionOf = (town: Town, held: StoredImport): number =>
  revisionFor([Boolean(held.applied), decisionsOf(town, held)]);

/**
 * Only an applied import ties an event to a show; previews do not. It is checked again on
 * applying, as another import may have been applied since the preview.
 */
const checkMapping = (town: Town, { externalEventId, show }: Pick<StoredImport, 'externalEventId' | 'show'>): void => {
  const isTaken = (other: StoredImport) =>
    other.applied && other.externalEventId === externalEventId && other.show !== show;
  if ([...town.providerImports.values()].some(isTaken))
    refuse(400, 'This Ticket Tailor event was imported for another show.');
};

/**
 * Stores the import and a notice, and leaves the ledger as it is. Both writes come after the last
 * refusal, so a faulty report leaves nothing behind.
 */
export const previewImport = (town: Town, actor: Account, sent: Sent): StoredImport => {
  const show = town.shows.get(text(sent.eventId));
  // The `return` lets TypeScript know that `show` is set from here on.
  if (!show || !hasBegun(town, show)) return refuse(400, 'Choose the K.X show of this report.');
  const externalEventId = text(sent.externalEventId, 100);
  if (!/^ev_[\w-]+$/.test(externalEventId)) refuse(400, 'A Ticket Tailor event ID begins with ev_.');
  if (sent.eventMappingConfirmed !== true) refuse(400, 'Confirm that the report’s event ID matches this show.');
  checkMapping(town, { externalEventId, show: show.id });
  const exportedAt = instantFrom(sent.exportedAt, 'The export time') || refuse(400, 'Enter the actual export time.');
  // Allows a quarter of an hour for a clock that runs ahead of this one.
  if (exportedAt > town.clock.stamp(hour / 4)) refuse(400, 'The export time cannot be in the future.');
  // Anything that is not a list becomes an empty one and meets the refusal below.
  const given: Sent[] = Array.isArray(sent.rows) ? sent.rows : [];
  if (!given.length || given.length > 100) refuse(400, 'Send from 1 to 100 admission rows.');
  // A null row is read as an empty one, so it gets the message about its missing ticket ID instead
  // of failing on a property.
  const rows = given.map((row, index) => rowFrom(town, externalEventId, row ?? {}, index));
  refuseDoubles(rows.map(seatKey), 'repeats a ticket and seat. Map a separate seat ID for group tickets.');
  // One report can give a member one seat at most. Rows without an attendee do not count as
  // repeats.
  refuseDoubles(
    rows.map(({ personId }) => personId),
    'names an attendee who has another seat. Never copy the buyer to all attendees.',
  );
  const report = text(sent.report, 300) || refuse(400, 'Say how this export was obtained.');
  const id = crypto.randomUUID();
  const held: StoredImport = {
    id,
    show: show.id,
    by: actor.id,
    externalEventId,
    report,
    exportedAt,
    rows,
  };
  town.providerImports.set(id, held);
  // No list links to an import that was only previewed, so this notice does. It counts as read: the page opens now.
  const notice = tell(town, {
    account: actor.id,
    kind: 'work',
    text: `A ticket report for ${show.title} waits to be imported.`,
    href: pageOf(held),
  });
  if (notice) notice.seen = true;
  return held;
};

/**
 * Applies the decisions without awaiting anything, so no other request can change the ledger
 * between the revision check and the last write.
 */
export const applyImport = (town: Town, actor: Account, held: StoredImport, sent: Sent): void => {
  if (sent.confirmed !== true) refuse(400, 'Confirm that you reviewed every seat and member match.');
  // This is a repeat: the answer to the first try was lost.
  if (held.applied) return;
  checkMapping(town, held);
  // Every seat is decided before the first write, from the same ledger that the revision check
  // sees. These decisions still carry `apply`, which the type of `decisionsOf` leaves out.
  const decisions = held.rows.map((row) => decideSeat(town, held, row));
  checkRevision(sent.revision, revisionOf(town, held), 'The decisions changed since you read them.');
  // Some decisions may have nothing to write, hence the optional call.
  for (const decision of decisions) decision.apply?.();
  // Fixes the decisions as they were taken. Worked out again later, they would meet the records
  // that this import has just written.
  held.applied = decisions.map(({ apply, ...decision }) => decision);
  for (const notice of town.notices.values()) if (notice.href === pageOf(held)) notice.dismissed = true;
  const name = town.shows.get(held.show)?.title ?? held.show;
  const object = { id: held.id, name, href: pageOf(held) };
  audit(town, {
    actor,
    action: 'attendance.import',
    did: `imported ticket evidence for ${name}`,
    object,
    reason: held.report,
  });
};

const importView = (town: Town, held: StoredImport): ProviderImport => {
  const { id, report, exportedAt, rows } = held;
  const decisions = decisionsOf(town, held);
  // `counts` is a list, so one seat can count under several headings or none, and the four totals
  // need not add up to the number of rows.
  const count = (what: SeatDecision['counts'][number]) =>
    decisions.filter(({ counts }) => counts.includes(what)).length;
  return {
    id,
    revision: revisionOf(town, held),
    status: held.applied ? 'applied' : 'preview',
    report,
    exportedAt,
    result: {
      purchases: count('purchases'),
      admissions: count('admissions'),
      needsReview: count('needsReview'),
      protected: count('protected'),
    },
    rows: rows.map(({ ticketId, seatId, orderState, admitted, identityEvidence }, index) => {
      // Decisions are made by mapping over the rows, so the same index belongs to both.
      const { words = '', credited } = decisions[index] ?? {};
      const member = personOf(town, credited);
      return { ticketId, seatId, orderState, admitted, identityEvidence, decision: words, ...(member && { member }) };
    }),
  };
};

const importAt = (call: Call): StoredImport => {
  // Comes before the lookup, so somebody who is not a reviewer is turned away whether or not the
  // import exists.
  attendanceReviewer(call);
  return call.var.town.providerImports.get(call.req.param('id') ?? '') ?? refuse(404, 'This import is not available.');
};

export const routes = new Hono<Env>()
  .post('/participation/provider/preview', async (call) => {
    const { town } = call.var;
    const actor = attendanceReviewer(call);
    const sent = await body(call);
    const { id } = await once(town, actor, sent.requestId, () => previewImport(town, actor, sent));
    return call.json({ id } satisfies Made);
  })
  .get('/participation/provider/:id', (call) => {
    const held = importAt(call);
    return call.json(importView(call.var.town, held));
  })
  .post('/participation/provider/:id/apply', async (call) => {
    const held = importAt(call);
    // Needs no `once`: a repeated request finds `applied` set, writes nothing and gets the same
    // view as the answer.
    applyImport(call.var.town, attendanceReviewer(call), held, await body(call));
    return call.json(importView(call.var.town, held));
  });
