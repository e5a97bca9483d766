/** Every write in finance gives its reason, and stands in the audit. */
import { read, type Sent } from '../../server/desk-records.ts';
import type { ShowRecord } from '../../shows/shows.ts';
import type { AuditLine } from '../../staff/audit.ts';
import { financeHref } from './figures.ts';

/**
 * Reads the required reason of a write and builds the audit entry that carries it. The entry has
 * no actor yet, so its caller adds the account before storing it.
 */
export const reasonFrom = (sent: Sent): string =>
  read.needed(read.passage, 'Give a reason: say what you checked.')(sent.reason);

/**
 * The deed gets a prefix, so `save` is recorded as `finance.save`.
 */
export const auditLine = (show: ShowRecord, deed: string, did: string, reason: string): Omit<AuditLine, 'actor'> => ({
  ...{ action: `finance.${deed}`, did: `${did} of ${show.title}`, reason, scene: show.sceneId },
  object: { id: show.id, name: show.title, href: financeHref(show.id) },
});
