/**
 * The names for the states of records. Each stored status, including older ones, is mapped to one state of its domain.
 * Other known facts are shown beside it. This is for display only: it changes no status and approves nothing.
 */

import { html, type Markup, spaced } from '../../kit/markup.ts';
import { ofShow } from '../../kit/parts/meanings.ts';
import { toneOf } from '../../kit/parts/tones.ts';
import { dayLabel, instantLabel } from '../../kit/time/labels.ts';
import { dayInZone, nightInZone, now, sceneZone, serverNow } from '../../kit/time/scene-clock.ts';
import './state-vocabulary.css';

/**
 * One fact about a record. `state` drives the styling and `label` is what people read; a caller
 * may replace either of them and still keep the raw value.
 */
export interface StatusFact {
  domain: string;
  /** The stored value; null if the record had none, absent for computed facts. */
  raw?: string | null;
  state: string;
  label: string;
}

/**
 * Maps each name to itself, for statuses that are stored under the name of their state.
 */
const same = (...states: string[]): Record<string, string> => Object.fromEntries(states.map((state) => [state, state]));

/** The state for each stored value. */
export const aliases: Readonly<Record<string, Readonly<Record<string, string>>>> = {
  publication: same('draft', 'private', 'unlisted', 'published'),
  occurrence: same('scheduled', 'postponed', 'rescheduled', 'cancelled', 'completed'),
  booking: {
    ...same('requested', 'held', 'candidate', 'contacted', 'offered', 'confirmed', 'declined', 'expired'),
    tentative: 'candidate',
    released: 'cancelled',
    withdrawn: 'cancelled',
  },
  shift: {
    ...same('draft', 'open', 'offered', 'accepted', 'confirmed', 'arrived'),
    ...same('completed', 'cancelled', 'declined', 'expired'),
    needed: 'open',
    attended: 'arrived',
  },
  assignment: {
    ...same('offered', 'accepted', 'in_progress', 'blocked', 'approved', 'confirmed'),
    ...same('cancelled', 'declined', 'expired'),
    requested: 'open',
    review: 'submitted',
    draft_submitted: 'submitted',
    delivered: 'submitted',
    revisions_requested: 'changes_requested',
    final_ready: 'completed',
    complete: 'completed',
    attended: 'arrived',
  },
  deliverable: {
    ...same('in_progress', 'blocked', 'approved', 'cancelled'),
    requested: 'open',
    offered: 'open',
    accepted: 'claimed',
    confirmed: 'claimed',
    attended: 'in_progress',
    review: 'submitted',
    draft_submitted: 'submitted',
    delivered: 'submitted',
    revisions_requested: 'changes_requested',
    final_ready: 'delivered',
    complete: 'delivered',
    declined: 'cancelled',
    expired: 'cancelled',
  },
  payment: {
    ...same('approval_requested', 'paid', 'void', 'not_applicable', 'terms_needed', 'agreed', 'due'),
    ...same('disputed', 'refunded', 'partially_refunded'),
    estimate: 'terms_needed',
    committed: 'agreed',
  },
  reservation: same('reserved', 'fulfilled', 'cancelled', 'expired'),
};

/**
 * Each state that `aliases` can give needs a name here: `normalizeState` casts the result of its
 * lookup to a string, so a gap would show up as an undefined label and not as a type error.
 */
export const stateNames: Readonly<Record<string, string>> = {
  open: 'Open',
  draft: 'Draft',
  private: 'Private',
  unlisted: 'Unlisted',
  published: 'Published',
  scheduled: 'Scheduled',
  postponed: 'Postponed',
  rescheduled: 'Rescheduled',
  cancelled: 'Cancelled',
  completed: 'Completed',
  candidate: 'Candidate',
  contacted: 'Contacted',
  offered: 'Offered',
  accepted: 'Accepted',
  confirmed: 'Confirmed',
  arrived: 'Arrived',
  declined: 'Declined',
  expired: 'Expired',
  held: 'Date held · not confirmed',
  requested: 'Requested',
  date_passed: 'Date passed · completion unverified',
  claimed: 'Claimed',
  in_progress: 'In progress',
  blocked: 'Blocked',
  submitted: 'Submitted for review',
  changes_requested: 'Changes requested',
  approved: 'Approved',
  delivered: 'Delivered',
  not_applicable: 'Not applicable',
  terms_needed: 'Terms needed',
  approval_requested: 'Awaiting payment approval',
  agreed: 'Agreed · not recorded paid',
  due: 'Payment due',
  paid: 'Payment recorded',
  disputed: 'Disputed',
  refunded: 'Refund recorded',
  partially_refunded: 'Partial refund recorded',
  void: 'Voided · not paid',
  reserved: 'Reserved · not used',
  fulfilled: 'Used',
  unknown: 'Not recorded',
};

/**
 * Looks the status up among the words of its domain, since one word can mean different things:
 * "complete" is "completed" for an assignment but "delivered" for a deliverable. An unknown domain
 * or status does not throw. It gives the state "unknown" and keeps the stored word in the label,
 * as in "Unmapped status · paused".
 */
export const normalizeState = (domain: string, raw?: string | null): StatusFact => {
  const known = aliases[domain] ?? {};
  // The status may be a name that every object has, such as "constructor".
  const state = raw && Object.hasOwn(known, raw) ? known[raw] : undefined;
  const label = state ? (stateNames[state] as string) : `Unmapped status${raw ? ` · ${raw}` : ''}`;
  // An empty status is kept as it is in `raw`; only a missing one becomes null.
  return { domain, raw: raw ?? null, state: state ?? 'unknown', label };
};

/* ---- A show ---- */

interface ShowFacts {
  published?: boolean;
  publication?: string;
  /**
   * Describes the tickets, except that "cancelled" also cancels the show itself.
   */
  status?: string;
  statusNote?: string;
  occurrence?: { state: string; date?: string };
  date?: string;
  previousDate?: string;
  timeZone?: string;
}

/** The facts of a show: its publication, whether it takes place, and its tickets. */
export const eventStates = (show: ShowFacts, time: number = now()): StatusFact[] => [
  publicationFact(show),
  occurrenceFact(show, time),
  ticketFact(show),
];

/**
 * `published` chooses the pair of possible states, and `publication` can only pick the special one
 * of that pair. An unpublished show marked "unlisted" is therefore still a draft, and a published
 * one marked "private" still reads as published.
 */
const publicationFact = ({ published, publication }: ShowFacts): StatusFact => {
  const [special, usual] = published ? ['unlisted', 'published'] : ['private', 'draft'];
  const state = publication === special ? special : usual;
  return { domain: 'publication', state, label: stateNames[state] as string };
};

const occurrenceOf = ({ status, occurrence, date, previousDate }: ShowFacts): string => {
  // Comes first, so that a cancelled show stays cancelled even if its occurrence still says
  // "postponed" or "completed".
  if (status === 'cancelled') return 'cancelled';
  // The completed date is an earlier one; the show is scheduled for a new one.
  if (occurrence?.state === 'completed' && occurrence.date && occurrence.date !== date) return 'scheduled';
  // A recorded state wins over the dates. Without one, a show moved from May 1 to May 8 is
  // "rescheduled", and a show with no previous date is "scheduled".
  return occurrence?.state || (previousDate && previousDate !== date ? 'rescheduled' : 'scheduled');
};

const occurrenceFact = (show: ShowFacts, time: number): StatusFact => {
  const occurrence = occurrenceOf(show);
  // These states hold whatever the date is. Any other show whose day is over becomes
  // "date_passed", because a past date alone does not prove that it took place.
  const settled = ['cancelled', 'completed', 'postponed'].includes(occurrence);
  // Compares the days as text, which follows the calendar only while both are written like
  // 2026-05-08. An equal day has not passed, and neither has a show without a date.
  const passed = !settled && show.date && show.date < nightInZone(time, show.timeZone);
  const state = passed ? 'date_passed' : occurrence;
  // The stored occurrence does not go through `aliases`, so it may be a word that has no name.
  return { domain: 'occurrence', state, label: stateNames[state] ?? 'Occurrence unrecorded' };
};

const ticketFact = ({ status, statusNote }: ShowFacts): StatusFact => {
  // The pattern allows at most one character between the two words, so "sold out", "SOLD-OUT!" and
  // "soldout" all match. The note counts only while the status is "unavailable".
  const labels: Record<string, string> = {
    available: 'Available',
    cancelled: 'Unavailable',
    unavailable: /sold.?out/i.test(statusNote ?? '') ? 'Sold out' : 'Tickets unavailable',
  };
  return { domain: 'tickets', state: status || 'unknown', label: labels[status ?? ''] ?? 'Not recorded' };
};

/* ---- Work on a show ---- */

interface WorkFacts {
  kind: string;
  status: string;
  data?: { approvedDeliveryId?: string; expectedPayout?: number | null | undefined } | null;
}

/** The facts of a work assignment. */
export const taskStates = ({ kind, status, data }: WorkFacts): StatusFact[] => {
  const facts = [normalizeState('assignment', status)];
  // Only these two kinds have a deliverable. Their status is read a second time in that domain, so
  // "accepted" gives both "accepted" and "claimed".
  if (kind !== 'flyer' && kind !== 'coverage') return facts;
  facts.push(normalizeState('deliverable', status));
  // Depends on the recorded id alone: a status of "approved" without an id does not add this fact.
  if (data?.approvedDeliveryId)
    facts.push({ domain: 'approval', state: 'approved', label: 'Approved version recorded' });
  if (kind === 'flyer') facts.push(payoutFact(data?.expectedPayout, 'Payout agreed · payment not recorded here'));
  return facts;
};

/**
 * Keeps a missing amount apart from zero: null means that the terms are still open, 0 that no pay
 * was agreed. For other amounts the caller supplies the wording, because it says where the payment
 * is recorded; the amount itself is not shown.
 */
const payoutFact = (cents: number | null | undefined, agreed: string): StatusFact => {
  if (cents == null) return { domain: 'payment', state: 'terms_needed', label: 'Terms needed' };
  if (cents === 0) return { domain: 'payment', state: 'not_applicable', label: 'No payout agreed' };
  return { domain: 'payment', state: 'agreed', label: agreed };
};

interface AgencyFacts {
  kind: string;
  data?: {
    status?: string;
    arrivedAt?: string;
    expectedPayout?: number | null | undefined;
    due?: string;
    stateHistory?: { to: string; at: string; timeZone?: string }[];
  };
}

interface AgencyShow {
  leadName?: string;
  timeZone?: string;
}

/**
 * `agencyStates` reads any kind that is not listed here as an assignment.
 */
const agencyDomains: Record<string, string> = { shift: 'shift', offer: 'booking', cost: 'payment' };

/** The facts of an operational record on a show. */
export const agencyStates = ({ kind, data = {} }: AgencyFacts, show: AgencyShow = {}): StatusFact[] => {
  const fact = normalizeState(agencyDomains[kind] ?? 'assignment', data.status);
  if (kind === 'shift')
    return [
      { ...fact, ...shiftProgress(data, show) },
      payoutFact(data.expectedPayout, 'Payout agreed · payment recorded in Finance'),
    ];
  // Only a committed cost can fall due. One that is paid, disputed or void keeps its state
  // whatever its date.
  const due = kind === 'cost' && data.status === 'committed' ? data.due : undefined;
  // Null until the server has reported a time; until then the cost stays "agreed". The due day
  // itself counts, so a cost due on 2026-05-08 is due from the start of May 8.
  const time = serverNow();
  if (due && time !== null && due <= dayInZone(time, show.timeZone))
    return [{ ...fact, state: 'due', label: 'Payment due · not recorded paid' }];
  return [fact];
};

/**
 * Returns only the fields that differ from the normalized fact, because the caller spreads the
 * result over it. An empty object leaves the fact unchanged.
 */
const shiftProgress = (
  { status, arrivedAt, stateHistory = [] }: NonNullable<AgencyFacts['data']>,
  { leadName, timeZone }: AgencyShow,
): Partial<StatusFact> => {
  if (status === 'accepted')
    return { label: `Accepted · waiting for ${leadName || 'the assigned show lead'} to confirm` };
  if (status !== 'confirmed') return {};
  // An arrival moves the state on while the stored status still says "confirmed". With any other
  // status, the arrival time is ignored.
  if (arrivedAt) return { state: 'arrived', label: 'Arrived' };
  // Takes the last match, so a shift that was confirmed twice shows the later entry of its
  // history.
  const confirmed = stateHistory.findLast(({ to }) => to === 'confirmed');
  // The zone stored with the confirmation wins over the show's, and the scene's zone is the last
  // resort.
  const zone = confirmed?.timeZone || timeZone || sceneZone;
  const at = instantLabel(confirmed?.at, {
    zone,
    empty: 'time not recorded',
    as: 'Mar 5, 2027, 7:00:00 PM',
  });
  return { label: `Confirmed · ${at}` };
};

interface NextStepFacts {
  kind: string;
  status: string;
  reviewerName?: string;
  assignee?: string | null;
  assigneePerson?: { name: string } | null;
  owner?: { name: string } | null;
}

/** Who acts next on a work assignment, and what they have to do. */
export const nextTask = (task: NextStepFacts): { owner: string; action: string } => {
  const reviewer = task.reviewerName || 'assigned show reviewer';
  const assignee = task.assigneePerson?.name || task.owner?.name || 'assignee';
  // Has to come before the switch, where "accepted" reaches the default and would hand the step to
  // the assignee.
  if (task.kind === 'coverage' && task.status === 'accepted')
    return { owner: reviewer, action: 'Confirm accepted coverage' };
  switch (task.status) {
    case 'draft_submitted':
    case 'review':
    case 'delivered':
      return { owner: reviewer, action: 'Review submission' };
    case 'offered':
      return { owner: assignee, action: 'Accept or decline assignment' };
    case 'complete':
    case 'final_ready':
    case 'cancelled':
    case 'declined':
    case 'expired':
      // The empty owner means that nobody has to act.
      return { owner: '', action: 'View history' };
    case 'blocked':
      return { owner: reviewer, action: 'Resolve the recorded blocker' };
    default:
      // The id decides whether the work is assigned, not the name: with an id but no known name,
      // the owner reads "assignee".
      return task.assignee
        ? { owner: assignee, action: 'Continue assigned work' }
        : { owner: 'show lead', action: 'Assign this work' };
  }
};

/* ---- On the page ---- */

/** On these pages, submitted work waits for a reviewer of the same show, and delivered work is finished. */
const meanings: Record<string, string> = { submitted: 'review', delivered: 'completed' };

/**
 * A domain without an entry is captioned with its own name.
 */
const captions: Record<string, string> = { occurrence: 'show', assignment: 'work', deliverable: 'delivery' };

/** `stamped`: the first fact is the row's main state, shown as a stamp. */
export const statusGroups = (facts: readonly StatusFact[], { stamped = false } = {}): Markup =>
  html`<div class="kx-status-groups" role="group" aria-label="Separate status facts">${facts.map(
    ({ domain, state, label }, index) => {
      const tone = toneOf(domain === 'occurrence' ? ofShow(state) : (meanings[state] ?? state));
      const chip = html`class="kx-status-fact" data-state="${state}" data-tone="${tone}"`;
      const words = html`<small>${captions[domain] ?? spaced(domain)}</small> <strong${stamped && !index && html` class="stamp"`}>${label}</strong>`;
      return html`<span ${chip}>${words}</span>`;
    },
  )}</div>`;

/** A deadline: a day, which lasts until its end, or an instant. */
export const deadlineMarkup = (
  value?: string | null,
  timeZone?: string | null,
  clock: number | null = serverNow(),
): Markup => {
  if (!value) return html`<span class="muted">No deadline recorded</span>`;
  const zone = timeZone || sceneZone;
  // A plain day is compared with the current day in the zone, so 2026-05-08 becomes overdue only
  // when May 9 begins there. Any other value is compared as an instant, to the millisecond.
  const isDay = /^\d{4}-\d{2}-\d{2}$/.test(value);
  const at = new Date(value);
  const day = dayLabel(value, { zone });
  const stamp = isDay
    ? `${day} · end of day · ${zone}`
    : `${instantLabel(value, { zone, as: 'Mar 5, 2027, 7:00:00 PM PST' })} · ${zone}`;
  // Without a server time, nothing is called overdue. A value that cannot be read as a date gives
  // NaN, for which the comparison is false, so it reads as due too.
  const isOverdue = clock !== null && (isDay ? value < dayInZone(clock, zone) : at.getTime() < clock);
  const prefix = isOverdue ? 'Overdue · ' : 'Due · ';
  return html`<time class="kx-deadline" tabindex="0" datetime="${value}" title="${stamp}" aria-label="${prefix}${stamp}">${prefix}${day}<span>${stamp}</span></time>`;
};
