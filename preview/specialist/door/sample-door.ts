/** Tonight's tickets: a single one, one with two seats, and one that was refunded. */
import type { Account } from '../../account/people.ts';
import { applyImport, previewImport, revisionOf } from '../../book/participation/imports.ts';
import { sampleId } from '../../sample/sample-people.ts';
import { hour } from '../../server/clock.ts';
import type { Town } from '../../server/town.ts';

/**
 * Ticket id, seat id and order state. The second ticket id appears twice with different seats, so
 * a seat is identified by both values together.
 */
const seats = [
  ['it_7001', '1', 'valid'],
  ['it_7002', '1', 'valid'],
  ['it_7002', '2', 'valid'],
  ['it_7003', '1', 'refunded'],
];

export const seed = (town: Town): void => {
  // The cast hides a missing account, so the sample accounts have to be in the town before this
  // runs.
  const reviewer = town.accounts.get(sampleId('gus.m')) as Account;
  const report = previewImport(town, reviewer, {
    eventId: 'low-tide-signal',
    externalEventId: 'ev_40610',
    eventMappingConfirmed: true,
    report: 'Advance sales, exported before doors',
    exportedAt: town.clock.stamp(-3 * hour),
    rows: seats.map(([ticketId, seatId, orderState]) => ({ ticketId, seatId, orderState, purchaseConfirmed: true })),
  });
  // The revision is read after the preview has made the report, so it belongs to the report as it
  // now stands.
  applyImport(town, reviewer, report, { revision: revisionOf(town, report), confirmed: true });
};
