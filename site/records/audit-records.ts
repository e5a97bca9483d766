/** The history of what staff have decided. */

export interface AuditEntry {
  id: string;
  /** What was done, told in one sentence. */
  sentence: string;
  at: string;
  reason: string;
  /** Both addresses may be empty. If the actor's name is given, the sentence begins with it. */
  actor: { href: string; name?: string };
  object: { href: string };
  caseHref?: string;
  technical: { actorId: string; objectId: string; action: string };
}

export type AuditFilters = Record<'actor' | 'object' | 'scene' | 'category' | 'from' | 'to', string>;

export interface AuditList {
  filters: AuditFilters;
  scenes: { id: string; name: string }[];
  items: AuditEntry[];
  total: number;
  page: number;
  more: boolean;
}

export interface AuditIntegrity {
  integrity: { state: string; sealed: number; unsealed: number; altered: number; notice: string };
}

export interface AuditExport {
  /** The whole text of the file. */
  data: string;
  filename: string;
}
