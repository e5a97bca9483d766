/** The history of what staff have decided. */

export interface AuditEntry {
  id: string;
  /** What was done, told in one sentence. */
  sentence: string;
  at: string;
  reason: string;
  /** Either address may be empty. */
  actor: { href: string };
  object: { href: string };
  caseHref?: string;
  technical: { actorId: string; objectId: string; action: string };
}
