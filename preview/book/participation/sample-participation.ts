/** Evidence of every kind and in every state, a correction that waits, and a ticket report that does. */
import type { Account } from '../../account/people.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import { keyOf } from '../../server/http.ts';
import type { Town } from '../../server/town.ts';
import { soonestFirst } from '../../shows/listings.ts';
import { decide, propose } from './corrections.ts';
import { applyImport, previewImport, revisionOf } from './imports.ts';
import { type Evidence, enterEvidence, setAttendance } from './ledger.ts';
import { report } from './records.ts';
import { hasBegun } from './views.ts';

const juno = sampleId('juno.park');
const gus = sampleId('gus.m');

// biome-ignore format: a table
const contributions: [username: string, type: Evidence['type'], evidence: string][] = [
  ['marisol', 'performed', 'Bass, second on the bill.'],
  ['dev.p', 'worked', 'Stage and load-out.'],
  ['pilar.s', 'volunteered', 'Wristbands and water, doors to close.'],
  ['mara.voss', 'vended', 'Print table by the coat rack.'],
  ['mara.voss', 'credited_media', 'Twelve photos in the show’s gallery.'],
  ['cass.t', 'credited_design', 'Drew the set list poster.'],
  ['ines.k', 'legacy_contribution', 'Booked the night, from the old notebooks.'],
];

/**
 * Needs the sample accounts and shows to be in the town already. Most of it goes through the
 * ordinary functions for reports, corrections and imports, so their checks apply here too, and a
 * change to them can make seeding fail.
 */
export const seed = (town: Town): void => {
  // The cast hides a missing account, so an id used here has to exist among the sample people.
  const person = (id: string) => town.accounts.get(id) as Account;
  // Picks past shows without attendance for this member, latest first. Attendance that already
  // existed would turn the admissions below into repeats, and decideSeat would then write only the
  // ticket.
  const missed = [...town.shows.values()]
    .filter(
      (show) => hasBegun(town, show) && show.date < town.clock.day(-6) && !town.attendance.has(keyOf(juno, show.id)),
    )
    .sort((one, other) => soonestFirst(other, one));
  const [ticketed, asked, helped, mistaken] = missed;
  // Four different shows are needed, one for each story. With fewer, nothing at all is seeded, so
  // no story is left half told.
  if (!ticketed || !asked || !helped || !mistaken) return;

  // These are entered directly as accepted, all at the same show, instead of passing through
  // report, which would leave them pending.
  for (const [username, type, evidence] of contributions) {
    const about = { account: sampleId(username), show: helped.id, observedAt: helped.date, by: gus, unread: false };
    enterEvidence(town, { ...about, type, status: 'accepted', source: 'Evidence reviewed by staff', evidence });
  }

  // The type is a default: anything in sent comes later in the object and replaces it.
  const tells = (sent: Record<string, string>) => report(town, juno, { type: 'self_reported', ...sent });
  // Sends the record's current revision, as a form drawn from that record would.
  const asks = (record: Evidence, type: string, reason: string, evidence: string) =>
    propose(town, person(juno), record, { revision: record.revision, type, status: 'accepted', reason, evidence });
  // No event id is given, so the title and the rough date are used. The year 2016 is checked as
  // 2016-01-01 and kept as "2016".
  tells({
    showTitle: 'Kite Hospital in a laundromat',
    datePrecision: 'year',
    dateApprox: '2016',
    evidence: 'Twenty people and one dryer.\nI still have the sock.',
  });
  tells({ type: 'volunteered', eventId: helped.id, evidence: 'Ran the coat rack with Pilar after ten.' });
  const sleeve = tells({
    type: 'credited_design',
    eventId: helped.id,
    evidence: 'I think the flyer uses my photo of the door.',
  });
  // Approving applies to the correction, not to the contribution. The correction asks for the
  // status "rejected", so this approval ends with the contribution turned down.
  const refusal = { revision: 1, decision: 'approve', result: 'The flyer’s artist took that photo herself.' };
  const doubt = {
    revision: 1,
    type: sleeve.type,
    status: 'rejected',
    reason: 'Not her photo.',
    evidence: 'Asked the artist.',
  };
  // The inner call runs first: the correction is proposed, then decided at once, so it does not
  // stay among the waiting ones.
  decide(town, person(gus), propose(town, person(gus), sleeve, doubt), refusal);
  const memory = tells({ eventId: asked.id, evidence: 'My phone died in line, so I could not show a code.' });
  // Nobody decides this one, which leaves it in the list of pending corrections.
  asks(
    memory,
    'verified_entry',
    'I paid cash at the door and stayed to the end.',
    'Tomas stamped my hand and lent me a charger.',
  );

  // Shared by both steps so that they concern the same member and show. The admission is entered
  // first and then withdrawn, which shows an entry that was taken back.
  const wrong = { account: juno, show: mistaken.id, by: gus };
  enterEvidence(town, {
    ...wrong,
    type: 'verified_entry',
    status: 'accepted',
    source: 'Admission confirmed by staff',
    observedAt: mistaken.date,
    evidence: 'Name ticked on the paper list.',
  });
  setAttendance(town, { ...wrong, active: false, reason: 'The paper list meant another Juno.' });

  const identityEvidence = 'Showed the order email from her member account.';
  const seat = (ticket: number, orderState: string, admitted: boolean, more = {}) => ({
    ticketId: `it_${ticket}`,
    orderState,
    admitted,
    ...more,
  });
  // Only prepares a preview. The ledger gets its records when the result is handed to applyImport.
  const exported = (show: string, externalEventId: string, rows: unknown[]) =>
    previewImport(town, person(gus), {
      eventId: show,
      externalEventId,
      eventMappingConfirmed: true,
      report: 'Line-item report from the box office account',
      exportedAt: town.clock.stamp(-5 * hour),
      rows,
    });
  // By the rules of decideSeat, 8101 is a confirmed purchase without attendance, 8102 was refunded
  // but admitted with no times to compare and so needs review, and 8103 becomes an anonymous
  // entry.
  const earlier = exported(ticketed.id, 'ev_40417', [
    seat(8101, 'valid', false, { buyerId: juno, purchaseConfirmed: true, identityEvidence }),
    seat(8102, 'refunded', true, { buyerId: juno, personId: juno, identityEvidence }),
    seat(8103, 'valid', true),
  ]);
  // The revision is taken from the preview just made, so what is applied is what was previewed.
  applyImport(town, person(gus), earlier, { revision: revisionOf(town, earlier), confirmed: true });
  // Never applied, so it stays waiting. Its seats cover a matched member, an anonymous entry, a
  // purchase without admission, and a voided ticket that was still checked in.
  exported('last-warm-night', 'ev_40552', [
    seat(9001, 'valid', true, { personId: sampleId('cass.t'), purchaseConfirmed: true, identityEvidence }),
    seat(9002, 'valid', true),
    seat(9003, 'valid', false, { purchaseConfirmed: true }),
    seat(9004, 'voided', true),
  ]);

  // Has to stay last, since it overwrites the mark on every record in the town, including those
  // added above. Only the rejected contribution is left unread.
  for (const record of town.participation.values()) record.unread = record === sleeve;
};
