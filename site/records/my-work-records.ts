/** Everything that one member owes and is owed, on one board. It is worked out, never stored. */
import type { CrewCall } from './crew-call-records.ts';
import type { Day } from './show-records.ts';

export interface MyWorkItem {
  /** `show:<id>` for an item about a whole show. */
  key: string;
  eventId: string;
  /** Who acts next: the member, somebody else, nobody for now, or nobody ever. */
  group: 'waiting_me' | 'waiting_others' | 'active' | 'history';
  state: string;
  stateLabel?: string | undefined;
  roles: string[];
  title: string;
  event: { title: string; date: Day; venue: string; timeZone: string };
  date?: Day | undefined;
  call?: string | undefined;
  out?: string | undefined;
  due?: Day | undefined;
  /** The kind of record behind it. */
  source: string;
  contact?: { name: string } | undefined;
  responsibilities?: string[];
  href: string;
  action: string;
  volunteerHref?: string | undefined;
  safetyHref?: string | undefined;
  technicalHref?: string | undefined;
  sheetHref?: string | undefined;
  /** It waits for the member's reply. */
  reply?: boolean;
}

/** `GET /workspace/my-work`. */
export interface MyWorkView {
  actor: { id: string; name: string };
  scope: string;
  filter: string;
  role: string;
  q: string;
  page: number;
  total: number;
  hasMore: boolean;
  items: MyWorkItem[];
  roles: { id: string; label: string; count: number; hasActive?: boolean }[];
  /** The member may take open roles. */
  eligible: boolean;
  hasAssignments: boolean;
  hasActive: boolean;
  links: { availability: string; opportunities: string; profile: string };
  management: { canManage: boolean; canStart: boolean };
  sections?: Record<'reply' | 'due' | 'next', MyWorkItem[]> | undefined;
  opportunities: { title: string; role: string; date: Day; call: string; interested: boolean; href: string }[];
  nextCall?: CrewCall | undefined;
  /** The member has a recognition, but no work yet. */
  recognitionOnly: boolean;
}
