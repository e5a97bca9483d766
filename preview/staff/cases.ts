/** Private cases: every report, request and correction that somebody sends to the staff becomes one. */

import { path } from '../../site/kit/answers.ts';
import type {
  CaseCategory,
  CaseLane,
  CaseLink,
  CaseMessage,
  CasePriority,
  CaseState,
  EmailReceipt,
  PrivateReport,
} from '../../site/records/case-records.ts';
import type { PhotoCredit } from '../../site/records/media-records.ts';
import type { Account } from '../account/people.ts';
import { tell } from '../posts/notices.ts';
import { refuse, text, texts } from '../server/http.ts';
import { holds } from '../server/rights.ts';
import type { ShowsMedia, Town } from '../server/town.ts';

export interface CaseEvidence {
  id: string;
  name: string;
  mime: string;
  bytes: Uint8Array;
  audience: 'member' | 'staff';
}

export interface StoredCase {
  id: string;
  /** Who wrote in; a visitor has no account. */
  account?: string;
  subject: string;
  category: CaseCategory;
  lane: CaseLane;
  priority: CasePriority;
  state: CaseState;
  received: string;
  /** Every write sends the version it saw. */
  version: number;
  /** How many of its changes only the staff can see; the member's version does not count them. */
  staffChanges?: number;
  messages: CaseMessage[];
  /** Evidence. Its bytes are kept here, so that no address leads to them. */
  files: CaseEvidence[];
  /** The version that each reader saw last, by account; a case is unread while it is newer. */
  seen: Record<string, number>;
  /** An email address that replies may also go to. */
  contact: string;
  /** The show, image or profile that the sender named. */
  submittedReference?: string;
  routing: CaseLink[];
  /** The requested change, by field name. */
  correction?: Record<string, unknown>;
  /** The reported item and the category, as the reporter sent them. Moderation starts from these. */
  report?: Pick<PrivateReport, 'targetType' | 'targetId' | 'category'>;
  /** The accounts that were reported, or whose content was. They never read the case, whatever rights they hold. */
  about?: string[];
  /** Set once a moderation review decides this case. */
  moderationHref?: string;
  /** Where a public venue review is decided. */
  publicationHref?: string;
  /** For corrections of photo credits: the photo, the proposed credits, and the decision. */
  photo?: string;
  proposedCredits?: PhotoCredit;
  creditDecision?: { decision: 'approve' | 'change' | 'reject'; message: string };
  /** The case that this one is a duplicate of. */
  mergedInto?: string;
  emails?: EmailReceipt[];
  /** The member of the staff who looks after it. */
  owner?: string;
  triaged?: boolean;
  nextReview?: string;
  outcome?: { decision: string; at: string; text: string };
  notes: { at: string; body: string }[];
  history: { action: string; at: string; actor: string; reason?: string; outcome?: string }[];
}

export const stores = () => ({ cases: new Map<string, StoredCase>() });

/** Whatever is not named here goes to support. */
const lanes: Partial<Record<CaseCategory, CaseLane>> = {
  report: 'restricted',
  safety: 'restricted',
  complaint: 'restricted',
  appeal: 'restricted',
  account_deletion: 'restricted',
  attendance: 'attendance',
  image_removal: 'media',
  attribution: 'media',
  access: 'access',
  venue_review: 'publication',
  venue_reply: 'publication',
};

export const laneOf = (category: CaseCategory): CaseLane => lanes[category] ?? 'support';

type Opening = Pick<StoredCase, 'category' | 'subject'> & Partial<StoredCase> & Pick<CaseMessage, 'body' | 'links'>;

/** Opens a case with its first message. Values that the caller leaves out depend on the category. */
export const openCase = (town: Town, { body, links = [], ...given }: Opening): StoredCase => {
  const received = given.received ?? town.clock.stamp();
  const opened: StoredCase = {
    id: crypto.randomUUID(),
    lane: laneOf(given.category),
    priority: given.category === 'safety' ? 'high' : 'routine',
    state: 'new',
    received,
    version: 1,
    messages: [{ side: 'member', at: received, body, ...(links.length > 0 && { links }) }],
    files: [],
    seen: given.account ? { [given.account]: 1 } : {},
    contact: '',
    routing: [],
    notes: [],
    history: [],
    ...given,
  };
  town.cases.set(opened.id, opened);
  return opened;
};

/**
 * Whether an account reads a case as staff. Senders read their own as members do; nobody reads one about themselves.
 */
export const readsCase = (
  account: Account | undefined,
  held: Pick<StoredCase, 'lane' | 'account' | 'about'>,
): boolean =>
  ![held.account, ...(held.about ?? [])].includes(account?.id) &&
  holds(account, held.lane === 'restricted' ? 'admin' : 'submissions');

export const showsMedia: ShowsMedia = (town, viewer, media) =>
  [...town.cases.values()].some((held) => held.photo === media && readsCase(viewer, held));

/** The case's version for this reader: without the staff's own changes for its sender. */
export const versionFor = (held: StoredCase, reader: string): number =>
  held.version - (reader === held.account ? (held.staffChanges ?? 0) : 0);

export const isUnread = (held: StoredCase, reader: string): boolean =>
  (held.seen[reader] ?? 0) < versionFor(held, reader);

export const markSeen = (held: StoredCase, reader: string): void => {
  held.seen[reader] = versionFor(held, reader);
};

export interface CaseChange {
  action: string;
  /** An account's id. */
  actor: string;
  reason?: string;
  outcome?: string;
  /** The member sees nothing of this change. */
  staffOnly?: boolean;
  /** The text of the member's notification. It only says that something happened, not what. */
  news?: string;
}

/** Records a change that was made to a case: it gets a new version, and is unread for everybody else. */
export const changeCase = (town: Town, held: StoredCase, { staffOnly, news, ...change }: CaseChange): void => {
  held.version++;
  if (staffOnly) held.staffChanges = (held.staffChanges ?? 0) + 1;
  held.history.push({ ...change, at: town.clock.stamp() });
  markSeen(held, change.actor);
  if (!news || !held.account) return;
  const href = path`#/cases/${held.id}`;
  tell(town, {
    account: held.account,
    actor: change.actor,
    kind: 'notification',
    category: 'support',
    text: news,
    href,
  });
};

/** The links that somebody gives as evidence, or a refusal. */
export const evidenceLinksFrom = (sent: unknown): string[] => {
  const links = texts(sent).map((link) => text(link, 2048));
  if (links.length > 5) refuse(400, 'Give up to five evidence links.');
  return links.every((link) => URL.parse(link)?.protocol === 'https:')
    ? links
    : refuse(400, 'Give one link per line, each beginning with https.');
};
