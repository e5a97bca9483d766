/** The audit history: one line for every decision of the staff. Lines are only added, and outlive their accounts. */
import { path } from '../../site/kit/answers.ts';
import type { AuditEntry } from '../../site/records/audit-records.ts';
import type { Account } from '../account/people.ts';
import { homeScene } from '../sample/places.ts';
import { digest } from '../server/http.ts';
import type { Town } from '../server/town.ts';

export interface AuditRecord {
  entry: AuditEntry;
  /** The names and the scene are stored for the search. */
  actorName: string;
  objectName: string;
  scene: string;
  /** A hash of this line and the seal before it, so that a later change to any line is noticed. */
  seal: string;
}

/** Oldest first. */
export const stores = () => ({ audit: new Map<string, AuditRecord>() });

export interface AuditLine {
  actor: Account;
  /** The category and the deed, joined by a dot: `moderation.hide`. */
  action: string;
  /** What follows the actor's name: "hid a post by Theo". Never private evidence or the text of a record. */
  did: string;
  object: { id: string; name?: string; href?: string };
  reason: string;
  caseHref?: string;
  scene?: string;
  /** For samples; otherwise it is now. */
  at?: string;
}

export const sealOf = (
  before: AuditRecord | undefined,
  { entry, actorName, objectName, scene }: Omit<AuditRecord, 'seal'>,
): string => digest([before?.seal, entry, actorName, objectName, scene]);

export const audit = (
  town: Town,
  { actor, action, did, object, reason, caseHref, scene = homeScene, at }: AuditLine,
): AuditEntry => {
  const name = town.profiles.get(actor.id)?.display_name || actor.username;
  const entry: AuditEntry = {
    id: crypto.randomUUID(),
    sentence: `${name} ${did}.`,
    at: at ?? new Date(town.clock.now()).toISOString(),
    reason,
    actor: { href: path`#/admin/audit?actor=${actor.username}`, name },
    object: { href: object.href ?? '' },
    ...(caseHref && { caseHref }),
    technical: { actorId: actor.id, objectId: object.id, action },
  };
  const line = { entry, actorName: `${name} @${actor.username}`, objectName: object.name ?? '', scene };
  town.audit.set(entry.id, { ...line, seal: sealOf([...town.audit.values()].at(-1), line) });
  return entry;
};
