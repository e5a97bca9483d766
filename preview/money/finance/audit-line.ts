/** Records every write in finance in the audit, with its reason. */
import type { ShowRecord } from '../../shows/shows.ts';
import type { AuditLine } from '../../staff/audit.ts';
import { financeHref } from './figures.ts';

export const auditLine = (show: ShowRecord, deed: string, did: string, reason: string): Omit<AuditLine, 'actor'> => ({
  action: `finance.${deed}`,
  did: `${did} of ${show.title}`,
  reason,
  scene: show.sceneId,
  object: { id: show.id, name: show.title, href: financeHref(show.id) },
});
