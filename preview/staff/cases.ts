/** Private cases: every report, request and correction that somebody sends to the staff becomes one. */
import type {
  CaseCategory,
  CaseLane,
  CaseLink,
  CaseMessage,
  CasePriority,
  CaseState,
  PrivateReport,
} from '../../site/records/case-records.ts';
import { refuse, text, texts } from '../server/http.ts';
import type { Town } from '../server/town.ts';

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
  messages: CaseMessage[];
  /** Evidence. Its bytes are kept here, so that no address leads to them. */
  files: { id: string; name: string; mime: string; bytes: Uint8Array; audience: 'member' | 'staff' }[];
  /** The version that each reader saw last, by account; a case is unread while it is newer. */
  seen: Record<string, number>;
  /** Where replies may also go. */
  contact: string;
  /** The show, image or profile that the sender named. */
  submittedReference?: string;
  routing: CaseLink[];
  /** The change that is asked for, by name. */
  correction?: Record<string, unknown>;
  /** What was reported, as the reporter named it. Moderation starts from these. */
  report?: Pick<PrivateReport, 'targetType' | 'targetId' | 'category'>;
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

type Opening = Pick<StoredCase, 'category' | 'subject'> & Partial<StoredCase> & Pick<CaseMessage, 'body' | 'links'>;

/** Opens a case with its first message. What the opening does not say follows from its category. */
export const openCase = (town: Town, { body, links = [], ...given }: Opening): StoredCase => {
  const received = given.received ?? town.clock.stamp();
  const opened: StoredCase = {
    id: crypto.randomUUID(),
    lane: lanes[given.category] ?? 'support',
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

/** The links that somebody gives as evidence, or a refusal. */
export const evidenceLinksFrom = (sent: unknown): string[] => {
  const links = texts(sent).map((link) => text(link, 2048));
  if (links.length > 5) refuse(400, 'Give up to five evidence links.');
  return links.every((link) => URL.parse(link)?.protocol === 'https:')
    ? links
    : refuse(400, 'Give one link per line, each beginning with https.');
};
